/** What the main process gives a window's bridge with its script. */
export interface BridgeSettings {
  /** Proves to the server which window's messages these are. */
  readonly key: string;
  readonly title: string;
  readonly startArguments: readonly string[];
  /** The application's own media schemes. */
  readonly schemes: readonly string[];
  readonly minWidth: number;
  readonly minHeight: number;
}
