/** The same question is asked once, however often it comes. For one piece of work: what changes later isn't seen. */
export function askOnce<Question extends string | readonly (string | null)[], Answer>(
  ask: (question: Question) => Answer,
): (question: Question) => Answer {
  const answers = new Map<string, { readonly answer: Answer }>();
  return (question) => {
    const key = JSON.stringify(question);
    const known = answers.get(key) ?? { answer: ask(question) };
    answers.set(key, known);
    return known.answer;
  };
}
