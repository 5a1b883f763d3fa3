import type { WindowRole } from '../../shared/ipc/define';
import type { SlideEngine } from '../slide-engine/slide-engine';
import type { Subscriptions } from './subscriptions';

export type DeskEngine = Pick<
  SlideEngine,
  | 'setSpeakers'
  | 'setAudioRigs'
  | 'setTalkPadLevel'
  | 'setSplitTrackVolumes'
  | 'pauseFade'
  | 'cancelPauseFade'
  | 'appendGroupBedTracks'
  | 'backdropLanded'
>;

/** What reaches the engine as it comes, whatever slide is on air. */
export function bindDeskPushes({ on }: Subscriptions<WindowRole>, engine: DeskEngine): void {
  on('playback:mono-output-change', ({ enabled, oldAppStereo }) => engine.setSpeakers({ mono: enabled, oldAppStereo }));
  on('playback:audio-rigs-change', ({ rigs }) => engine.setAudioRigs(rigs));
  on('playback:pad-level-change', ({ purpose, level }) => {
    // A link pad is a slide of its own, and has the slide's level.
    if (purpose === 'talk') engine.setTalkPadLevel(level);
  });
  on('playback:split-track-change', ({ leftVolume, rightVolume }) => {
    engine.setSplitTrackVolumes(leftVolume, rightVolume);
  });
  on('playback:pause-fade-start', ({ duration }) => engine.pauseFade(duration));
  on('playback:pause-fade-cancel', engine.cancelPauseFade);
  on('playback:group-bed-tracks', ({ groupId, tracks }) => engine.appendGroupBedTracks(groupId, tracks));
  on('playback:backdrop-landed', ({ fileId }) => engine.backdropLanded(fileId));
}
