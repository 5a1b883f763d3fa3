import { type Log, reasonOf } from '../../../shared/log';
import { nonEmptyString, recordOf } from '../../../shared/values/json';
import { type EntryRefusal, type IncludedPlaylist, includedEntries, readEntry } from './included-entry';

/** Makes the playlists that the brand includes once somebody has signed in. No media is fetched before it is asked for. */
export interface DefaultPlaylists {
  /** Answers how many were made. Whoever asks during a run is given that run. */
  install(): Promise<{ readonly success: true; readonly installed: number }>;
  /** Playlists whose songs still lack their titles and pictures. */
  awaitingDetails(): readonly string[];
  /** Settles once nothing of it writes any more. */
  end(): Promise<void>;
}

export interface DefaultPlaylistPorts<Reference> {
  /** What the brand publishes; null for nothing. */
  fetchDocument(): Promise<unknown>;
  /** The ids of the playlists that are here, whatever the customer has made of them. */
  installedIds(): ReadonlySet<string>;
  /** Makes the playlist, whole or not at all. */
  add(
    playlist: IncludedPlaylist,
    title: string,
  ): { readonly playlistId: string; readonly filesToDownload: readonly Reference[] };
  appVersion(): string;
  /** Fetches the titles and pictures of what the playlist names. */
  fillDetails(playlistId: string, references: readonly Reference[]): Promise<unknown>;
  detailsLanded(playlistId: string): void;
  readonly log: Log;
}

interface Installed<Reference> {
  readonly defaultId: string;
  readonly playlistId: string;
  readonly references: readonly Reference[];
}

export function createDefaultPlaylists<Reference>(ports: DefaultPlaylistPorts<Reference>): DefaultPlaylists {
  const { appVersion, log } = ports;
  const awaiting = new Set<string>();
  let running: Promise<number> | null = null;
  let details = Promise.resolve();
  /** Each end begins another: what a run of an earlier one still waits for comes to nothing. */
  let generation = 0;

  /** Null where there is nothing to go through. */
  async function fetchEntries(begun: number): Promise<readonly unknown[] | null> {
    let document: unknown;
    try {
      document = await ports.fetchDocument();
    } catch (failure) {
      log.warn('defaults.install.fetch-failed', { message: reasonOf(failure) });
      return null;
    }
    if (document === null) return null;
    if (begun !== generation) {
      log.event('defaults.install.ended', { written: 0, filledIn: 0 });
      return null;
    }
    const entries = includedEntries(document);
    if (entries) return entries;
    const { version } = recordOf(document);
    log.warn('defaults.install.invalid-wrapper', {
      version: typeof version === 'number' ? version : null,
      expected: 1,
    });
    return null;
  }

  function addEntry(playlist: IncludedPlaylist): Installed<Reference> | null {
    const { defaultId, name, data } = playlist;
    const { title } = recordOf(data.playlist);
    try {
      const added = ports.add(playlist, name || (nonEmptyString(title) ? title : 'Untitled'));
      log.event('defaults.install.entry-installed', { defaultId, playlistId: added.playlistId });
      return { defaultId, playlistId: added.playlistId, references: added.filesToDownload };
    } catch (failure) {
      log.error('defaults.install.entry-failed', { defaultId, ...factsOf(failure) });
      return null;
    }
  }

  async function run(): Promise<number> {
    const begun = generation;
    const entries = await fetchEntries(begun);
    if (!entries) return 0;
    const known = new Set(ports.installedIds());
    const written = entries.flatMap((entry) => {
      const playlist = readEntry(entry, appVersion());
      if (typeof playlist === 'string') {
        tellSkipped(log, playlist, entry);
        return [];
      }
      if (known.has(playlist.defaultId)) return [];
      known.add(playlist.defaultId);
      return addEntry(playlist) ?? [];
    });
    log.event('defaults.install.completed', { installed: written.length, offered: entries.length });
    for (const { playlistId } of written) awaiting.add(playlistId);
    details = details.then(() => fillIn(written, begun));
    return written.length;
  }

  async function fillIn(written: readonly Installed<Reference>[], begun: number): Promise<void> {
    for (const [filledIn, playlist] of written.entries()) {
      if (begun !== generation) {
        log.event('defaults.install.ended', { written: written.length, filledIn });
        return;
      }
      await attemptStep(playlist, () => ports.fillDetails(playlist.playlistId, playlist.references));
      awaiting.delete(playlist.playlistId);
      if (begun === generation) await attemptStep(playlist, () => ports.detailsLanded(playlist.playlistId));
    }
  }

  async function attemptStep({ defaultId }: Installed<Reference>, step: () => unknown): Promise<void> {
    try {
      await step();
    } catch (failure) {
      log.warn('defaults.install.hydrate-failed', { defaultId, ...factsOf(failure) });
    }
  }

  return {
    async install() {
      running ??= run().finally(() => {
        running = null;
      });
      return { success: true, installed: await running };
    },
    awaitingDetails: () => [...awaiting],
    async end() {
      generation += 1;
      await running?.catch(() => undefined);
      await details;
      awaiting.clear();
    },
  };
}

function tellSkipped(log: Log, refusal: EntryRefusal, entry: unknown): void {
  if (refusal === 'malformed') log.warn('defaults.install.entry-skipped-malformed', {});
  else if (refusal === 'missing-id') log.warn('defaults.install.entry-skipped-id', {});
  else log.warn('defaults.install.entry-skipped', { defaultId: String(recordOf(entry).default_id), reason: refusal });
}

/** With the column that a slide could not be made of, where the failure names one. */
function factsOf(failure: unknown) {
  const { name } = failure instanceof Error ? failure : { name: typeof failure };
  const column = failure instanceof Error && 'column' in failure ? { column: String(failure.column) } : {};
  return { name, message: reasonOf(failure), ...column };
}
