import { randomBytes } from 'node:crypto';

/** A text that nobody guesses. It is made when it is first needed: making it takes longer than the browser's start can wait. */
export function createSecret(bytes: number): () => string {
  let secret: string | null = null;
  return () => {
    secret ??= randomBytes(bytes).toString('base64url');
    return secret;
  };
}
