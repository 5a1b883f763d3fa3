/*
 * Plays a slide inside its poster and keeps the sound in step with the panel's fields. A click
 * hands the stage element to preview.play, and an effect passes levels, key and tempo on to
 * preview.move whenever one of them changes.
 */
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { playbackRateOf } from '../../../../../../shared/timing/key-tempo';
import { PreviewPoster, type PreviewPosterProps } from '../../../../kit/preview/preview-poster';
import { StagedPreview } from '../../../../kit/preview/stage/staged-preview';
import { useSlidePreview } from '../../../../kit/preview/use-slide-preview';
import { usePlaylists } from '../../../playlists/editor';
import { useOpenSlide } from './open-slide';

/** The poster of a file that no player reads by itself: an engine of the preview's own plays it, as its fields say. */
export function EnginePoster(poster: PreviewPosterProps) {
  const { volume, rightVolume, keyOffset, tempo } = useOpenSlide().form;
  // While there is no preview slide, the poster gets no onPlay and the effect sends nothing.
  const slide = usePlaylists((state) => state.previewSlide);
  const preview = useSlidePreview(slide, storedByFields);
  const stage = useRef<HTMLDivElement>(null);
  // The slide is among the dependencies, so a new one gets the present levels even when no field
  // has moved.
  useEffect(() => {
    if (!slide) return;
    const playbackRate = playbackRateOf(tempo);
    // Fields hold percentages and the preview takes fractions: a volume of 80 goes out as 0.8. The
    // vocal level comes from rightVolume.
    preview.move({ volume: volume / 100, vocalLevel: rightVolume / 100, keyOffset, playbackRate });
  }, [preview, slide, volume, rightVolume, keyOffset, tempo]);
  return (
    <StagedPreview
      isPlaying={useStore(preview.state, ({ isPlaying }) => isPlaying)}
      stage={stage}
      onStop={preview.stop}
    >
      <PreviewPoster {...poster} onPlay={slide ? () => stage.current && void preview.play(stage.current) : undefined} />
    </StagedPreview>
  );
}

/** Only they move it. */
const storedByFields = () => undefined;
