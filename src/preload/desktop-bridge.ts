import type { PushChannel, PushContract } from '../shared/ipc';

/** What a window's bridge script finds in its scope as `desktopBridge`; the page's own scripts never see it. */
export interface DesktopBridge extends WindowMessages {
  readonly startArguments: readonly string[];
  /** Empty for a file that has no path. */
  pathForFile(file: File): string;
}

/** The window's side of the messages. */
export interface WindowMessages {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  /** The page stands still until the answer is there. */
  sendSync(channel: string): unknown;
  on<Channel extends PushChannel>(channel: Channel, listener: (payload: PushContract[Channel]) => void): () => void;
}
