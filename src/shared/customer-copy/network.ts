/** A web filter answers in the service's place, or a network that everybody has to sign in to first. */
export const FOREIGN_ANSWER =
  'This network answers in place of the online service. It may have a web filter, or a sign-in page of its own.';

/** Whoever stands before the service answers for it while it can't. */
export const SERVICE_DOWN = "The online service can't answer right now. Please try again in a few minutes.";

export const STOCK_UNREACHABLE = "The stock media can't be reached right now. Check your connection and try again.";

/** What an answer means that isn't the service's own. */
export const strangerAnswer = (status: number): string => (status >= 500 ? SERVICE_DOWN : FOREIGN_ANSWER);

/** The sentence itself, for whoever gets a failure as words; undefined for any other. */
export const strangerAnswerIn = (reason: string): string | undefined =>
  [FOREIGN_ANSWER, SERVICE_DOWN].find((sentence) => reason.includes(sentence));
