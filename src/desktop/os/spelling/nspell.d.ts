declare module 'nspell' {
  /** Reads a dictionary's rules (`aff`) and words (`dic`). */
  export default function nspell(
    aff: Buffer,
    dic: Buffer,
  ): { correct(word: string): boolean; suggest(word: string): string[] };
}
