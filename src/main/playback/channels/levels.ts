/*
 * Turns what a window sends about volume, key, tempo, speakers, rigs and pads into calls on the
 * session, and news of the count-in setting into one on countIn. Arguments are read field by field
 * before they are passed on, and the answer is DONE or a refusal. Volume, key and tempo go through
 * onAir and are refused without a running session; the others are not held to that.
 */
import { PLAYBACK_REFUSAL_COPY } from '../../../shared/customer-copy/playlists';
import { padGain } from '../../../shared/pads/pad-level';
import { readStoredRigs } from '../../../shared/settings/rigs';
import { choiceOf } from '../../../shared/values/choice';
import { num, numberOrNull, recordOf } from '../../../shared/values/json';
import { DONE, onAirOnly, refused } from './answers';
import type { PlaybackChannelPorts, PlaybackHandlers } from './ports';

type LevelHandlers = Pick<
  PlaybackHandlers,
  | 'setVolume'
  | 'setKeyTempo'
  | 'setSplitTrackVolumes'
  | 'setVocalLevel'
  | 'setMonoOutput'
  | 'setAudioRigs'
  | 'countInChanged'
  | 'setPadLevel'
>;

const readPadPurpose = choiceOf(['talk', 'link'], null);

/** Levels and the audio setup. Only the volume, the key and the tempo are the session's own. */
export function createLevels({ session, countIn }: Pick<PlaybackChannelPorts, 'session' | 'countIn'>): LevelHandlers {
  const onAir = onAirOnly(session);
  return {
    setVolume: onAir((volume: unknown) => {
      // A missing volume means 1; one that can't be read as a number leaves the volume as it was.
      const level = num(volume ?? 1);
      if (level !== null) session.setVolume(level);
    }),
    setKeyTempo: onAir((keyTempo: unknown) => {
      const { keyOffset, playbackRate } = recordOf(keyTempo);
      // Both are set together: { keyOffset: 2 } alone also puts the rate to 1.
      session.setKeyTempo(num(keyOffset) ?? 0, num(playbackRate) ?? 1);
    }),
    setSplitTrackVolumes(volumes) {
      session.setSplitTrackVolumes(recordOf(volumes));
      return DONE;
    },
    setVocalLevel(vocals) {
      const level = numberOrNull(recordOf(vocals).level);
      // Compared with null, since 0 is a level too.
      if (level === null) return refused(PLAYBACK_REFUSAL_COPY.noVocalLevel);
      session.setVocalLevel(level);
      return DONE;
    },
    setMonoOutput(speakers) {
      const { enabled, oldAppStereo } = recordOf(speakers);
      // Only true itself switches these on; a missing field or the text 'true' counts as off.
      session.setSpeakers({ mono: enabled === true, oldAppStereo: oldAppStereo === true });
      return DONE;
    },
    setAudioRigs(stored) {
      session.setAudioRigs(readStoredRigs(recordOf(stored).rigs));
      return DONE;
    },
    countInChanged() {
      countIn.settingChanged();
      return DONE;
    },
    setPadLevel(pad) {
      const { purpose: asked, level } = recordOf(pad);
      const purpose = readPadPurpose(asked);
      // The gain is worked out per purpose, so an unknown one stops here.
      if (purpose === null) return refused(PLAYBACK_REFUSAL_COPY.unknownPad);
      session.setPadLevel(purpose, padGain(purpose, level));
      return DONE;
    },
  };
}
