import { CONTROL_UNAVAILABLE } from '../../../../../shared/customer-copy/playback';
import type { Log } from '../../../../../shared/log';
import type { ShellApi } from '../../../window/shell-api';
import type { ShellStore } from '../../../window/state/shell-store';
import type { ConfirmPrompt, Question } from '../../../window/tools/question';
import type { PlaybackState } from './state';

/** What the presenter's store is made over. */
export interface PlaybackPorts {
  readonly api: Pick<ShellApi, 'playback' | 'playbackPosition' | 'displays' | 'window' | 'store' | 'on' | 'tenant'>;
  readonly shell: ShellStore;
  readonly log: Log;
  readonly now?: () => number;
}

/** What its parts share. */
export interface StoreContext extends Required<PlaybackPorts> {
  get(): PlaybackState;
  set(changes: Partial<PlaybackState>): void;
  readonly call: Call;
}

/** The one question before a start, by what it is asked for. */
export type StartQuestion = Question<ConfirmPrompt & { readonly kind: 'single' | 'preview' | 'resume' }>;

/** Sends a press. A failure is told in one sentence, and answers null; what the main process declines does nothing. */
export type Call = <Answer>(ask: () => Promise<Answer>) => Promise<Answer | null>;

export function createCall({ set }: Pick<StoreContext, 'set'>): Call {
  return async (ask) => {
    try {
      const answer = await ask();
      set({ error: null });
      return answer;
    } catch {
      set({ error: CONTROL_UNAVAILABLE });
      return null;
    }
  };
}

/** Whether the brand has a feature. */
export const hasPlugin = ({ tenant }: Pick<PlaybackPorts['api'], 'tenant'>, id: string): boolean =>
  tenant.config?.plugins?.includes(id) ?? false;
