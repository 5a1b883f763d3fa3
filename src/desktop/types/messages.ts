export interface DesktopMessages {
  /** Answers a page's request; a throw or a rejection fails the page's call with its message and `code`. */
  handle(channel: string, answer: (...args: unknown[]) => unknown, roles?: readonly string[]): void;
  on(channel: string, listener: (...args: unknown[]) => void, roles?: readonly string[]): void;
  /** Answers a page that waits, so the answer must be at hand. */
  handleSync(channel: string, answer: () => unknown, roles?: readonly string[]): void;
}
