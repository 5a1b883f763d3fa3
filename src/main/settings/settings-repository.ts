import { padGain } from '../../shared/pads/pad-level';
import type { PadPurpose } from '../../shared/playback/prepared-slide';
import { readSpeakersSetting, type SpeakersSetting } from '../../shared/settings/speakers';
import type { LyricDisplay } from '../../shared/songs/lyrics/lyric-choices';
import { type KeyRules, SPECS } from './declared-keys';
import type { SettingsFile } from './settings-file';

export type SettingsKey = keyof typeof SPECS;
export type SettingsValue<Key extends SettingsKey> = ReturnType<(typeof SPECS)[Key]['read']>;

/** The declared settings of this computer. Every call goes to the file, so a window's latest write is always seen. */
export interface SettingsRepository {
  get<Key extends SettingsKey>(key: Key): SettingsValue<Key>;
  /** Stores the value as the key's rule makes it fit. */
  set(key: SettingsKey, value: unknown): void;
  delete(key: SettingsKey): void;
  has(key: SettingsKey): boolean;
}

const RULES: { readonly [Key in SettingsKey]: KeyRules<SettingsValue<Key>> } = SPECS;

export function createSettingsRepository(store: Omit<SettingsFile, 'clear'>): SettingsRepository {
  return {
    get: (key) => RULES[key].read(store.get(key)),
    set: (key, value) => store.set(key, RULES[key].write(value)),
    delete: (key) => store.delete(key),
    has: (key) => store.has(key),
  };
}

/** How this computer shows a song's words where neither the slide nor the operator chose. */
export function lyricDisplaySettings(settings: SettingsRepository): LyricDisplay {
  return {
    linesPerPage: settings.get('lyrics.linesPerPage'),
    chords: settings.get('lyrics.chordMode'),
    musiciansView: settings.get('lyrics.musiciansView'),
  };
}

export function speakersSetting(settings: SettingsRepository): SpeakersSetting {
  return readSpeakersSetting(settings.get('audio.speakers'), settings.get('audio.monoOutput'));
}

/** The gain at which a pad of the purpose plays on this computer. */
export function padGainSetting(settings: SettingsRepository, purpose: PadPurpose): number {
  return padGain(purpose, settings.get(purpose === 'link' ? 'audio.linkPadLevel' : 'audio.talkPadLevel'));
}
