/** What a line says: the application's own words, put into the account's spelling, or a name, which stays as it is. */
export type Wording = { readonly copy: string } | { readonly name: string };

export const wordsOf = (wording: Wording): string => ('copy' in wording ? wording.copy : wording.name);
