import type { AuthEvents } from './application/auth';
import type { DatabaseEvents } from './application/database';
import type { DiagnosticsEvents } from './application/diagnostics';
import type { IncludedPlaylistEvents } from './application/included-playlists';
import type { SettingsEvents } from './application/settings';
import type { ShellEvents } from './application/shell';
import type { UpdateEvents } from './application/update';
import type { FieldFacts, FieldValue, PathKey } from './facts';
import type { CloudEvents } from './library/cloud';
import type { DownloadEvents } from './library/downloads';
import type { MyMediaEvents } from './library/my-media';
import type { PlaylistEvents } from './library/playlists';
import type { ServiceMusicEvents } from './library/service-music';
import type { SongEvents } from './library/songs';
import type { StoreEvents } from './library/store';
import type { EngineEvents } from './playback/engine';
import type { MediaEvents } from './playback/media';
import type { PlaybackEvents } from './playback/playback';

/**
 * Every name that a line of the field log may carry, with its facts. Support finds lines by it, in logs of older versions
 * too: a name that has shipped is never changed, taken away or given to another occurrence.
 *
 * A new one is a line in its area's file: the area, a subject, what happened.
 */
export interface FieldEvents
  extends ShellEvents,
    AuthEvents,
    DatabaseEvents,
    IncludedPlaylistEvents,
    SettingsEvents,
    UpdateEvents,
    DiagnosticsEvents,
    PlaybackEvents,
    EngineEvents,
    MediaEvents,
    DownloadEvents,
    StoreEvents,
    PlaylistEvents,
    SongEvents,
    ServiceMusicEvents,
    CloudEvents,
    MyMediaEvents,
    WindowEvents {}

export type FieldEventName = keyof FieldEvents;

/** The names of lines that may carry these facts, for a function that is told which of them to write. */
export type FieldEventsCarrying<Facts> = {
  [Name in FieldEventName]: Facts extends FieldEvents[Name] ? Name : never;
}[FieldEventName];

/** What a window's console and its media elements say by themselves, and names that shipped before there was a scheme. */
interface WindowEvents {
  'console.error': FieldFacts;
  'console.warn': FieldFacts;
  'media-health': FieldFacts;
  uncaught: FieldFacts;
  'unhandled-rejection': FieldFacts;
  'Service music preview could not be played': { reason: string };
  'Service music preview failed to stream:': { reason: string };
}

// These fail the build where a line could hold more than plain data, or a place on the customer's disk; both name it.
type None<Names extends never> = Names;
export type Unreadable = None<
  // The selection as it is stored.
  Exclude<
    {
      [Name in FieldEventName]: FieldEvents[Name] extends Readonly<Record<string, FieldValue>> ? never : Name;
    }[FieldEventName],
    'playback.service-music.selection-unrecognised'
  >
>;
type TellsPlace<Facts> = string extends Facts[PathKey & keyof Facts] ? true : false;
export type Revealing = None<
  // The store's own name of a product's file.
  Exclude<
    { [Name in FieldEventName]: TellsPlace<FieldEvents[Name]> extends true ? Name : never }[FieldEventName],
    'downloads.queue.file-missing-id'
  >
>;
