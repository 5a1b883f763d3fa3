/** For a new place in an order. */
export const mintItemId = (): string => crypto.randomUUID().toUpperCase();
