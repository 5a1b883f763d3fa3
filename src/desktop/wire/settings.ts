import type { Question } from '../types';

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
  readonly firstQuestions: readonly FirstQuestion[];
}

/** What a page asks first, and the message that answers it; absent when the answer wasn't there in time. */
export interface FirstQuestion {
  readonly question: Question;
  readonly answer: string | undefined;
}

/** An answer that is given before the page asks. */
export interface EarlyAnswer {
  readonly answer: unknown;
  /** It says only that nothing could be found out. */
  readonly hasFailed: boolean;
}
