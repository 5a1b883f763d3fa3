import { createStore, type StoreApi } from 'zustand/vanilla';
import { ADD_TO_PLAYLIST_COPY } from '../../../../shared/customer-copy/files';
import type { AllDownloadedFiles } from '../../../../shared/ipc/downloads';
import type { Unsubscribe } from '../../../../shared/ipc/surfaces';
import { reasonOf } from '../../../../shared/log';
import type { LegacyPlaylistRow } from '../../../../shared/playlists/playlist-rows';
import { createPendingSlideTracker, type PendingEnding } from '../../window/downloads/requests/pending-slides';
import { startDownload } from '../../window/downloads/requests/queue-answer';
import type { AddToPlaylistRequest } from '../../window/ports/add-to-playlist-port';
import type { SlideAddedPort } from '../../window/ports/slide-added-port';
import { showToast } from '../../window/toasts/toasts';
import { latest } from '../../window/tools/latest';
import type { AddToPlaylistApi } from './playlists-api';
import { queuePayload } from './queue-payload';

export interface PlaylistChoice {
  readonly id: string;
  readonly title: string;
  readonly slideCount: number;
}

export interface ChooserState {
  /** What is to be added; null while the chooser is closed. */
  readonly request: AddToPlaylistRequest | null;
  /** The latest changed first; null while they are read. */
  readonly playlists: readonly PlaylistChoice[] | null;
}

/** Adds a file to a playlist: at once when it is here, else when its download has landed, long after the choice. */
export interface PlaylistChooser {
  readonly state: StoreApi<ChooserState>;
  /** Answers true once there is something to choose from. */
  open(request: AddToPlaylistRequest): Promise<true>;
  close(): void;
  choose(playlist: PlaylistChoice): Promise<void>;
  /** Hears of the downloads that adds wait for. */
  follow(): Unsubscribe;
}

interface Add {
  readonly playlist: PlaylistChoice;
  readonly request: AddToPlaylistRequest;
}

export function createPlaylistChooser({
  api,
  slideAdded,
}: {
  readonly api: AddToPlaylistApi;
  readonly slideAdded: SlideAddedPort;
}): PlaylistChooser {
  const { playlists, downloadManager, on } = api;
  const state = createStore<ChooserState>(() => ({ request: null, playlists: null }));
  const ask = latest();
  const pending = createPendingSlideTracker<Add>({ on, add: (_, add) => void append(add), drop: tellDropped });

  async function append({ playlist, request }: Add): Promise<void> {
    const { fileId, arrangementId, look } = request;
    const slide = { playlistId: playlist.id, fileId };
    try {
      if (arrangementId) await playlists.addSongSlide({ ...slide, arrangementId });
      else await playlists.addSlide({ ...slide, ...(look && { options: { look } }) });
    } catch (failure) {
      tellFailed(reasonOf(failure));
      return;
    }
    tell('success', `Added to ${playlist.title}`);
    slideAdded.notify(playlist.id);
  }

  async function addOrWait(add: Add): Promise<void> {
    const { fileId } = add.request;
    const { title } = add.playlist;
    // Before anything is asked: a download may land sooner than the answer.
    const takeBack = pending.register(fileId, add);
    try {
      switch (bucketOf(await downloadManager.getAllDownloads(), fileId)) {
        case 'completed':
          if (takeBack()) await append(add);
          return;
        case 'downloading':
        case 'pending':
          tell('info', `Will be added to ${title} when download finishes`);
          return;
        case 'paused':
          tell('info', `Paused — will be added to ${title} when download finishes`);
          return;
        default:
          await download(add, takeBack);
      }
    } catch (failure) {
      takeBack();
      tellFailed(reasonOf(failure));
    }
  }

  async function download({ playlist, request }: Add, takeBack: () => void): Promise<void> {
    const outcome = await startDownload(downloadManager, queuePayload(request));
    if (outcome.started) {
      tell('info', `Downloading — will be added to ${playlist.title}`);
      return;
    }
    takeBack();
    if (outcome.reason === 'not-admitted') showToast('error', ADD_TO_PLAYLIST_COPY.notDownloadable);
    else tellFailed(outcome.detail ?? outcome.message);
  }

  const close = () => {
    ask.close();
    state.setState({ request: null, playlists: null });
  };

  return {
    state,
    async open(request) {
      const isOpen = ask();
      state.setState({ request, playlists: null });
      const rows = await playlists.getAll().catch(() => []);
      if (isOpen()) state.setState({ playlists: choicesOf(rows) });
      return true;
    },
    close,
    async choose(playlist) {
      const { request } = state.getState();
      close();
      if (request) await addOrWait({ playlist, request });
    },
    follow: pending.subscribe,
  };
}

const choicesOf = (rows: readonly LegacyPlaylistRow[]): readonly PlaylistChoice[] =>
  [...rows]
    .sort((a, b) => (b.updated_at ?? 0) - (a.updated_at ?? 0))
    .map(({ id, title, slide_count }) => ({ id, title: title || 'Untitled', slideCount: slide_count ?? 0 }));

const bucketOf = (files: AllDownloadedFiles, wanted: string): keyof AllDownloadedFiles | undefined =>
  (['completed', 'downloading', 'pending', 'paused', 'failed'] as const).find((bucket) =>
    files[bucket].some(({ file_id }) => file_id === wanted),
  );

/** With a title of the customer's own in it, a text is shown as it stands. */
const tell = (kind: 'success' | 'info' | 'error', message: string) => showToast(kind, message, { raw: true });
const tellFailed = (reason: string) => tell('error', `Failed to add to playlist: ${reason}`);

function tellDropped(_: string, { request: { title } }: Add, ending: PendingEnding): void {
  if (ending === 'failed') tell('error', `Failed to download "${title}"`);
  if (ending === 'content-removed') tell('error', `"${title}" is no longer available`);
}
