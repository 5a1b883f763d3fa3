/**
 * What a window's bridge script finds in its scope under the name `desktopBridge`.
 * The page's own scripts never see it: a bridge hands them only what it means them to have.
 */
export interface DesktopBridge {
  /** The texts given as the window's `startArguments`. */
  readonly startArguments: readonly string[];
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  /** Holds the page until the main process has answered. */
  sendSync(channel: string): unknown;
  on(channel: string, listener: (payload: unknown) => void): () => void;
  /** The path behind a file that the operator chose or dropped on the page; empty when there is none. */
  pathForFile(file: File): string;
}
