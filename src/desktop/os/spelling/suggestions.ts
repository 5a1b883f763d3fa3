const MOST = 5;

/** The likeliest of the words that a dictionary offers for a wrong one, which it gives in no useful order. */
export function bestSuggestions(wrong: string, offered: readonly string[]): string[] {
  const letters = lettersOf(wrong);
  const [first] = wrong.toLowerCase();
  const rank = (word: string) => {
    // Two letters in the wrong order are the commonest slip, one in the place of the first the rarest.
    if (lettersOf(word) === letters && word.toLowerCase()[0] === first) return 0;
    if (lettersOf(word) === letters) return 1;
    return word.toLowerCase()[0] === first ? 2 : 3;
  };
  return [...new Set(offered)].sort((one, other) => rank(one) - rank(other)).slice(0, MOST);
}

const lettersOf = (word: string) => [...word.toLowerCase()].sort().join('');
