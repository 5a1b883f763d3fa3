/*
 * Ties each setting on the pages to its storage key and to the functions that convert between the
 * stored and the shown value. `SETTINGS_FIELDS` is the one table for this. `settingOf` falls back
 * on it for a setting that isn't in the form yet, and `hasControl` asks `settingOf` where one
 * control depends on another setting, so both follow the same defaults.
 */
import { readPadLevelPercent } from '../../../../../shared/pads/pad-level';
import { readVocalLevelPercent } from '../../../../../shared/settings/default-vocal-level';
import {
  readSpaceBar,
  readUpDownArrows,
  type SPACE_BAR_CHOICES,
  type UP_DOWN_ARROW_CHOICES,
} from '../../../../../shared/settings/keyboard';
import { readSongDownloads, type SongDownloads } from '../../../../../shared/settings/song-downloads';
import { DEFAULT_POOL_VOLUME } from '../../../../../shared/slides/slideshow/defaults';
import { readStandardColour } from '../../../../../shared/songs/look/standard-look';
import type { LyricDisplay } from '../../../../../shared/songs/lyrics/lyric-choices';
import { readChordMode, readLinesPerPage, readMusiciansView } from '../../../../../shared/songs/lyrics/lyric-display';
import { num } from '../../../../../shared/values/json';
import type { Gates } from './brand-facts';
import type { StoredFields } from './stored-field';

/** What the pages change. Levels are per cent. */
export interface SettingsForm {
  readonly spaceBarBehaviour: (typeof SPACE_BAR_CHOICES)[number];
  readonly upDownArrowBehaviour: (typeof UP_DOWN_ARROW_CHOICES)[number];
  /** When off, vocals always play at full volume. */
  readonly vocalControlsEnabled: boolean;
  readonly defaultVocalLevel: number;
  readonly defaultServiceMusicLevel: number;
  /** Null leaves a pad's level to its purpose. */
  readonly talkPadLevel: number | null;
  readonly linkPadLevel: number | null;
  readonly staticControllerPreview: boolean;
  readonly forceDualOutput: boolean;
  readonly windowedOutput: boolean;
  readonly lyricLinesPerPage: LyricDisplay['linesPerPage'];
  readonly chordMode: LyricDisplay['chords'];
  readonly musiciansView: LyricDisplay['musiciansView'];
  readonly songDownloads: SongDownloads;
  /** Null follows the brand's colour. */
  readonly standardBackgroundColour: string | null;
  /** As it is typed. */
  readonly ccliLicenceNumber: string;
}

/** A choice counts from the control that shows it on: what is stored beyond these values stays until it is changed here. */
export const SETTINGS_FIELDS: StoredFields<SettingsForm> = {
  spaceBarBehaviour: { key: 'keyboard.spaceBarBehavior', read: readSpaceBar },
  upDownArrowBehaviour: { key: 'keyboard.upDownArrowBehavior', read: readUpDownArrows },
  vocalControlsEnabled: { key: 'audio.vocalControlsEnabled', read: (stored) => stored !== false },
  defaultVocalLevel: { key: 'audio.defaultVocalLevel', read: (stored) => readVocalLevelPercent(stored) ?? 100 },
  defaultServiceMusicLevel: {
    key: 'audio.defaultServiceMusicLevel',
    // The pool's default is a fraction and this setting is in per cent, so 0.2 becomes 20. The
    // `??` lets a stored 0 through as silence; only a value that `num` can't read takes the
    // default.
    read: (stored) => num(stored) ?? DEFAULT_POOL_VOLUME * 100,
  },
  talkPadLevel: { key: 'audio.talkPadLevel', read: readPadLevelPercent },
  linkPadLevel: { key: 'audio.linkPadLevel', read: readPadLevelPercent },
  staticControllerPreview: { key: 'performance.staticControllerPreview', read: Boolean },
  forceDualOutput: { key: 'playback.forceDualOutput', read: Boolean },
  windowedOutput: {
    key: 'playback.outputWindowMode',
    // An exact comparison, so an absent value or any other spelling means full screen.
    read: (stored) => stored === 'windowed',
    // The control is a switch but the disk holds a word, so this has to produce the very word that
    // `read` compares with.
    write: (isWindowed) => (isWindowed ? 'windowed' : 'fullscreen'),
  },
  lyricLinesPerPage: { key: 'lyrics.linesPerPage', read: readLinesPerPage },
  chordMode: { key: 'lyrics.chordMode', read: readChordMode },
  musiciansView: { key: 'lyrics.musiciansView', read: readMusiciansView },
  songDownloads: { key: 'songs.downloads', read: (stored) => readSongDownloads(stored) ?? 'light' },
  standardBackgroundColour: {
    key: 'songs.standardBackgroundColor',
    read: readStandardColour,
    write: readStandardColour,
  },
  ccliLicenceNumber: {
    key: 'ccli.licenseNumber',
    // A licence number stored as a number and not as text shows as an empty field.
    read: (stored) => (typeof stored === 'string' ? stored : ''),
    // Spaces around the number are not stored: '  1234567 ' is kept as '1234567'.
    write: (typed) => typed.trim(),
    isTyped: true,
  },
};

/** What a control shows, also before its setting is read. */
export function settingOf<Name extends keyof SettingsForm>(
  form: Partial<SettingsForm>,
  name: Name,
): SettingsForm[Name] {
  // Stays undefined until the setting has been read into the form.
  const value = form[name];
  // Only undefined counts as missing. Null, 0 and false are values, such as a pad level left to
  // its purpose or a switch that is off, and `??` would wrongly send null through `read` as well.
  // Reading undefined gives the field's own default, for instance 100 for the vocal level.
  return value === undefined ? SETTINGS_FIELDS[name].read(undefined) : value;
}

/** Whether a setting has a control: some are a brand's or a system's, some follow from another. */
export function hasControl(name: keyof SettingsForm, gates: Gates, form: Partial<SettingsForm>): boolean {
  // A name without a case has a control everywhere, and the compiler doesn't ask for one, so a new
  // setting that depends on a gate or on another setting needs its case added here.
  switch (name) {
    case 'vocalControlsEnabled':
      return gates.splitTrackMixer;
    case 'defaultVocalLevel':
      // Goes through `settingOf` and not the bare form, so that the switch counts as on before it
      // is read. Without that, the level's control would be missing until the stored value
      // arrived.
      return gates.splitTrackMixer && settingOf(form, 'vocalControlsEnabled');
    case 'windowedOutput':
      return gates.windowedOutput;
    case 'musiciansView':
      // The chord mode decides this one, not the brand: any mode other than 'corner' takes the
      // control away, but this function leaves the stored value alone.
      return settingOf(form, 'chordMode') === 'corner';
    case 'standardBackgroundColour':
      // Compared with null because the gate carries a colour and not a yes or no.
      return gates.standardColour !== null;
    case 'ccliLicenceNumber':
      return gates.ccli;
    default:
      return true;
  }
}
