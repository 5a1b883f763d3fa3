/*
 * Checks how the declared settings turn loose values into usable ones, through a real settings
 * file over a disk that keeps nothing. One table holds what a key reads when nothing is stored,
 * one what odd stored values read as, and one what is stored of a written value. Reading and
 * writing have rules of their own: for `audio.masterVolume` the text `80` reads as the number 80,
 * yet is stored as the text it was. The last test covers the helpers that combine settings.
 */
import { describe, expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createSettingsFile } from './settings-file';
import {
  createSettingsRepository,
  lyricDisplaySettings,
  padGainSetting,
  type SettingsKey,
  speakersSetting,
} from './settings-repository';

function setUp(stored: Record<string, unknown> = {}) {
  // The file reads the disk once, at opening, and then answers from memory. A written value can
  // therefore be read back although `replace` drops the text.
  const disk = { read: () => JSON.stringify(stored), replace: () => undefined, setAside: () => undefined };
  const file = createSettingsFile({ disk, log: createRecordingLog() });
  return { file, settings: createSettingsRepository(file) };
}

/**
 * Typed by `SettingsKey`, so a newly declared key without a row here fails the type check.
 */
const DEFAULTS: Record<SettingsKey, unknown> = {
  'audio.monoOutput': undefined,
  'audio.speakers': 'stereo',
  'audio.masterVolume': 100,
  'audio.vocalControlsEnabled': true,
  'audio.defaultVocalLevel': 100,
  'audio.defaultServiceMusicLevel': null,
  'audio.rigs': {},
  'audio.countIn': 'twoBars',
  'audio.extraBuffering': false,
  'audio.linkPadLevel': null,
  'audio.talkPadLevel': null,
  'keyboard.spaceBarBehavior': 'advance',
  'keyboard.upDownArrowBehavior': 'volume',
  'performance.staticControllerPreview': false,
  'playback.forceDualOutput': false,
  'playback.outputWindowMode': 'fullscreen',
  'display.outputDisplayId': null,
  'display.outputDisplayFacts': null,
  'ccli.licenseNumber': '',
  'lyrics.linesPerPage': 4,
  'lyrics.chordMode': 'off',
  'lyrics.musiciansView': 'pages',
  'songs.downloads': null,
  'songs.fullPacksOwed': [],
  'songs.fullMixesRemoved': [],
  'songs.standardBackgroundColor': null,
  'downloads.replacementCheckedAt': null,
  'update.cachedManifest': null,
  'update.pendingInstall': null,
  'update.lastSeenVersion': null,
  'myMedia.keepCopy': false,
  'myMedia.copyOwed': false,
};

it.each(Object.entries(DEFAULTS) as [SettingsKey, unknown][])('%s reads %o when nothing is stored', (key, value) => {
  expect(setUp().settings.get(key)).toEqual(value);
});

/**
 * A rig that is accepted as it stands. An entry whose rig is `x` is dropped whole, while one with
 * this rig and the name 3 stays and loses only its name.
 */
const RIG = {
  layout: 'interface',
  monitor: [4],
  sends: { drums: 5 },
  main: [1, 2],
  songMain: [3],
  monitorLevel: 100,
  vocals: 'own',
};

// Keys that look alike can differ: `true` reads as 1 for the master volume but as 100 for the
// vocal level. A vocal level of 150 is not cut down, and the text `false` turns `myMedia.keepCopy`
// on.
describe('a stored value', () => {
  it.each<[SettingsKey, unknown, unknown]>([
    ['audio.masterVolume', '80', 80],
    ['audio.masterVolume', '', 0],
    ['audio.masterVolume', 'loud', 100],
    ['audio.masterVolume', [], 100],
    ['audio.masterVolume', true, 1],
    ['audio.defaultVocalLevel', '', 100],
    ['audio.defaultVocalLevel', 0, 0],
    ['audio.defaultVocalLevel', '35', 35],
    ['audio.defaultVocalLevel', 150, 150],
    ['audio.defaultVocalLevel', true, 100],
    ['audio.speakers', 'Mono', 'stereo'],
    ['audio.extraBuffering', 1, false],
    ['keyboard.spaceBarBehavior', 'Pause', 'advance'],
    ['lyrics.linesPerPage', '2', 4],
    ['myMedia.keepCopy', 'false', true],
    ['myMedia.keepCopy', 0, false],
    ['audio.vocalControlsEnabled', null, true],
    ['songs.fullPacksOwed', ['b', 3, 'a', 'b'], ['b', 'a']],
    ['audio.rigs', { a: { name: 'Desk', rig: 'x' }, b: { name: 3, rig: RIG } }, { b: { name: '', rig: RIG } }],
  ])('of %s, %o, reads %o', (key, stored, value) => {
    // The key goes in flat, with its dots, and the file moves it to its nested place on opening.
    expect(setUp({ [key]: stored }).settings.get(key)).toEqual(value);
  });
});

describe('a value', () => {
  it.each<[SettingsKey, unknown, unknown]>([
    ['audio.linkPadLevel', 57.6, 58],
    ['audio.linkPadLevel', 140, 100],
    ['audio.linkPadLevel', '50', null],
    ['songs.standardBackgroundColor', '#ABCDEF', '#abcdef'],
    ['songs.standardBackgroundColor', '#abc', null],
    ['ccli.licenseNumber', ' 123 ', '123'],
    ['ccli.licenseNumber', 123, ''],
    ['audio.countIn', 'threeBars', 'twoBars'],
    ['myMedia.keepCopy', 'yes', true],
    ['audio.masterVolume', '80', '80'],
  ])('written to %s, %o, is stored as %o', (key, value, stored) => {
    const { file, settings } = setUp();
    settings.set(key, value);
    // Asks the file and not the repository, whose reading rule could hide what was really stored.
    expect(file.get(key)).toEqual(stored);
    settings.delete(key);
    // A stored null would still count as present, so this holds only if the key itself is gone.
    expect(settings.has(key)).toBe(false);
  });
});

it('derives what a song, the speakers and the pads need', () => {
  const { settings } = setUp({ audio: { monoOutput: false, talkPadLevel: 40 }, lyrics: { chordMode: 'corner' } });
  expect(lyricDisplaySettings(settings)).toEqual({ linesPerPage: 4, chords: 'corner', musiciansView: 'pages' });
  expect(speakersSetting(settings)).toEqual({ mono: false, oldAppStereo: true });
  // No link level is stored, and that plays at full gain; the talk level of 40 becomes 0.4.
  expect([padGainSetting(settings, 'link'), padGainSetting(settings, 'talk')]).toEqual([1, 0.4]);
});
