import { createStore, type StoreApi } from 'zustand/vanilla';
import { ADD_TO_PLAYLIST_COPY } from '../../../../shared/customer-copy/files';
import { isInFlight } from '../../../../shared/files/file-status';
import { reasonOf } from '../../../../shared/log';
import type { LegacyPlaylistRow } from '../../../../shared/playlists/playlist-rows';
import { startDownload } from '../../window/downloads/requests/queue-answer';
import { storing } from '../../window/leaving/leaving';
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

/** Adds a file to a playlist, also one that is still on its way, or has yet to be asked for. */
export interface PlaylistChooser {
  readonly state: StoreApi<ChooserState>;
  /** Answers true once there is something to choose from. */
  open(request: AddToPlaylistRequest): Promise<true>;
  close(): void;
  choose(playlist: PlaylistChoice): Promise<void>;
}

export function createPlaylistChooser({
  api,
  slideAdded,
}: {
  readonly api: AddToPlaylistApi;
  readonly slideAdded: SlideAddedPort;
}): PlaylistChooser {
  const { playlists, downloadManager } = api;
  const state = createStore<ChooserState>(() => ({ request: null, playlists: null }));
  const ask = latest();

  /** Answers why a file that isn't here can't be asked for; null when it is on its way. */
  async function fetch(request: AddToPlaylistRequest): Promise<string | null> {
    const outcome = await startDownload(downloadManager, queuePayload(request));
    if (outcome.started) return null;
    if (outcome.reason === 'not-admitted') return ADD_TO_PLAYLIST_COPY.notDownloadable;
    return failed(outcome.detail ?? outcome.message);
  }

  async function add({ id: playlistId, title }: PlaylistChoice, request: AddToPlaylistRequest): Promise<void> {
    const { fileId, arrangementId, look } = request;
    try {
      const status = (await downloadManager.checkFilesStatus([fileId]))[fileId]?.status;
      const refusal = status === 'completed' || isInFlight(status) ? null : await fetch(request);
      if (refusal !== null) return void tell('error', refusal);
      if (arrangementId) await playlists.addSongSlide({ playlistId, fileId, arrangementId });
      else await playlists.addSlide({ playlistId, fileId, ...(look && { options: { look } }) });
      const isPaused = status === 'paused';
      if (status === 'completed') tell('success', `Added to ${title}`);
      else tell('info', `Added to ${title} — ${isPaused ? 'its download is paused' : 'downloading'}`);
      slideAdded.notify(playlistId);
    } catch (failure) {
      tell('error', failed(reasonOf(failure)));
    }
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
      if (request) await storing(add(playlist, request));
    },
  };
}

const choicesOf = (rows: readonly LegacyPlaylistRow[]): readonly PlaylistChoice[] =>
  [...rows]
    .sort((a, b) => (b.updated_at ?? 0) - (a.updated_at ?? 0))
    .map(({ id, title, slide_count }) => ({ id, title: title || 'Untitled', slideCount: slide_count ?? 0 }));

/** With a title of the customer's own in it, a text is shown as it stands. */
const tell = (kind: 'success' | 'info' | 'error', message: string) => showToast(kind, message, { raw: true });
const failed = (reason: string) => `Failed to add to playlist: ${reason}`;
