/*
 * Lays out the mixer for the song on air, with the switch of a stored arrangement below it. Levels
 * come in with the view and go out as playback actions that carry the slide's id, so the mixer
 * keeps no levels itself.
 */
import { standaloneArrangementId } from '../../../../../../shared/songs/slide/unstored-slide-ids';
import { ArrangementFullMixer } from '../../../../kit/mixer/arrangement-full-mixer';
import { Channels, MasterRow } from '../../../../kit/mixer/channel-row';
import { MixPresets } from '../../../../kit/mixer/mix-presets';
import { MixerGroups } from '../../../../kit/mixer/mixer-groups';
import type { SongControlsView } from '../../facts/song-controls';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';

/** Mixes the song on air, for this play. */
export function LiveSongMixer({ view }: { readonly view: SongControlsView }) {
  const { takeSongMix, setSongMaster, setSongGroup, setSongStem } = usePlayback();
  const { slideId, song, on, mix, groups, isEdited } = view;
  // Presets are offered only while the full mix is on and the view is not marked as edited. A mix
  // that names no master level is drawn at 1.
  return (
    <>
      {on === 'full' && !isEdited && (
        <MixPresets song={song} mix={mix} onTake={(taken) => takeSongMix(slideId, taken)} />
      )}
      <Channels>
        <MasterRow level={mix.master ?? 1} onLevel={(level) => setSongMaster(slideId, level)} />
        <MixerGroups
          key={slideId}
          {...{ song, mix, groups, on }}
          onChannel={(kind, id, change) => (kind === 'groups' ? setSongGroup : setSongStem)(slideId, id, change)}
        />
      </Channels>
      <SavedArrangementFullMixer slideId={slideId} />
    </>
  );
}

/** A saved arrangement that is played on its own has its switch here: it is stored, and is no change of this play. */
function SavedArrangementFullMixer({ slideId }: { readonly slideId: string }) {
  const packageFileId = usePlaybackStore((state) => state.currentSlide?.song?.download?.fileId);
  // What is heard matters only while another mix waits for the next play: heard 'simple' with
  // onPlay 'full' gives 'simple', and onPlay null gives null.
  const heardUntilPlay = usePlaybackStore(({ songMix }) => (songMix?.onPlay ? songMix.heard : null));
  const arrangementId = standaloneArrangementId(slideId);
  if (!arrangementId || !packageFileId) return null;
  return <ArrangementFullMixer {...{ arrangementId, packageFileId, heardUntilPlay }} />;
}
