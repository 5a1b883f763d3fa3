import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CorvaneAPI } from '../../../../preload/corvane-api';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { type Log, reasonOf } from '../../../../shared/log';
import { latest } from '../tools/latest';
import { type PreviewGate, previewGate } from './preview-gate';
import { createPreviewGrants } from './preview-grants';

/** What a card can play in its own place: a copy on this computer where there is one, else the clip at the service. */
export interface PreviewSource {
  readonly fileId: string | null;
  /** The address of a file on this computer. */
  readonly local: string | null;
  /** Where the clip's address is asked for. */
  readonly endpoint: string | null;
}

/** The preview that is open; its address is null while it is asked for. */
export interface OpenPreview {
  readonly key: string;
  readonly url: string | null;
}

/** The previews of one screen's cards, of which one plays at a time. A view draws the one whose key is open. */
export interface CardPreview {
  readonly state: StoreApi<OpenPreview | null>;
  /** Opens once the window's gate agrees: it has stopped all other previews by then. */
  play(source: PreviewSource): Promise<void>;
  stop(): void;
  /** The player can't play what is open: a damaged copy of the clip is replaced by the service's, anything else closes. */
  fail(): Promise<void>;
  /** Stops with all others of the window, until what it answers is called. */
  follow(): Unsubscribe;
}

export interface CardPreviewPorts {
  readonly api: {
    readonly media: Pick<CorvaneAPI['media'], 'getStreamUrl'>;
    readonly preview: Pick<CorvaneAPI['preview'], 'deleteCorrupt'>;
  };
  /** Whose lines the log gets. */
  readonly area: 'store' | 'downloads' | 'playlists';
  readonly log: Pick<Log, 'warn'>;
  /** Nothing plays: the clip has no address, or can't be played. `isGone` says that the service has it no more. */
  readonly onUnplayable: (source: PreviewSource, isGone: boolean) => void;
  readonly gate?: PreviewGate;
  readonly now?: () => number;
}

export const previewKey = ({ endpoint, local }: Pick<PreviewSource, 'endpoint' | 'local'>): string | null =>
  endpoint ?? local;

export function createCardPreview({
  api,
  area,
  log,
  onUnplayable,
  gate = previewGate,
  now = Date.now,
}: CardPreviewPorts): CardPreview {
  const state = createStore<OpenPreview | null>(() => null);
  const grants = createPreviewGrants({ media: api.media, now });
  const press = latest();
  const open = latest();
  let source: PreviewSource | null = null;

  const show = (preview: OpenPreview | null) => state.setState(preview, true);

  /** Also drops an address that is still on its way: a clip never opens under what has silenced it. */
  function silence(): void {
    open.close();
    show(null);
  }

  async function stream(wanted: PreviewSource, key: string, endpoint: string): Promise<void> {
    const isOpen = open();
    show({ key, url: null });
    const answer = await grants.previewUrlFor(endpoint);
    if (!answer.ok) {
      const { reason, status } = answer;
      const { fileId } = wanted;
      log.warn(`${area}.preview.failed`, {
        reason,
        ...(status != null && { status }),
        ...(area === 'playlists' && { endpoint, ...(fileId !== null && { fileId }) }),
      });
    }
    if (!isOpen()) return;
    if (answer.ok) show({ key, url: answer.url });
    else {
      silence();
      onUnplayable(wanted, answer.status === 404);
    }
  }

  return {
    state,
    async play(wanted) {
      const key = previewKey(wanted);
      if (key === null) return;
      const isPressed = press();
      // The gate silences this screen's preview too, before it answers.
      if (!(await gate.request()) || !isPressed()) return;
      source = wanted;
      if (wanted.local) {
        open.close();
        show({ key, url: wanted.local });
      } else if (wanted.endpoint) await stream(wanted, key, wanted.endpoint);
    },
    stop() {
      press.close();
      silence();
    },
    async fail() {
      const preview = state.getState();
      const failed = source;
      if (!preview?.url || !failed) return;
      const { fileId, endpoint } = failed;
      const isCachedClip = preview.url.startsWith('file:') && fileId !== null && endpoint !== null;
      if (endpoint) grants.forget(endpoint);
      if (!isCachedClip) {
        silence();
        onUnplayable(failed, false);
        return;
      }
      log.warn(`${area}.preview.corrupt`, { fileId, endpoint });
      const isOpen = open();
      show({ key: preview.key, url: null });
      await api.preview
        .deleteCorrupt(fileId)
        .catch((failure) => log.warn(`${area}.preview.purge-failed`, { fileId, reason: reasonOf(failure) }));
      if (isOpen()) await stream(failed, preview.key, endpoint);
    },
    follow: () => gate.onStopAll(silence),
  };
}
