import { FOREIGN_ANSWER, SERVICE_DOWN } from '../network/failure-codes';

const SENTENCES: Readonly<Record<string, string>> = {
  [FOREIGN_ANSWER]:
    'This network answers in place of the online service. It may have a web filter, or a sign-in page of its own.',
  [SERVICE_DOWN]: "The online service can't answer right now. Please try again in a few minutes.",
};

export const STOCK_UNREACHABLE = "The stock media can't be reached right now. Check your connection and try again.";

/** What a customer reads of a failure, by the code in what was told or stored of it; undefined where others have the words. */
export const networkSentence = (reason: string): string | undefined =>
  Object.entries(SENTENCES).find(([code]) => reason.includes(code))?.[1];
