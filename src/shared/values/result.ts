/** How an operation ended, with the reason where it failed. */
export interface Result {
  readonly success: boolean;
  readonly error?: string;
}
