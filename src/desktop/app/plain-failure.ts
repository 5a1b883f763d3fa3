/** A failure whose message is a sentence for whoever uses the computer: it tells all, and no stack would say more. */
export class PlainFailure extends Error {}
