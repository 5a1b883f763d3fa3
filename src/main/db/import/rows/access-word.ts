/** The words that stood for the store before access there became one kind. A schema step follows the same list. */
const STORE_WORDS: readonly unknown[] = [null, '', 'subscription', 'free', 'library'];

/** The access type that a stored word means now; any other word stays as it is. */
export const collapseStoredAccess = (word: unknown) => (STORE_WORDS.includes(word) ? 'store' : word);

/** What `lapses` holds for an item under that word; the same step follows it. */
export const lapsesUnder = (word: unknown) => (word === 'subscription' ? 1 : null);
