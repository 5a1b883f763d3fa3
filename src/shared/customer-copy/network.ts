/** A web filter answers in the service's place, or a network that everybody has to sign in to first. */
export const FOREIGN_ANSWER =
  'This network answers in place of the online service. It may have a web filter, or a sign-in page of its own.';
