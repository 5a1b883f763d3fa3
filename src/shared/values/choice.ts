/** A reader of a stored choice: the value when it is exactly one of the words, otherwise the default. */
export function choiceOf<const Word extends string | number, const Otherwise>(
  words: readonly Word[],
  otherwise: Otherwise,
) {
  return (stored: unknown): Word | Otherwise => words.find((word) => word === stored) ?? otherwise;
}
