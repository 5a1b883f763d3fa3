/*
 * Lets a song be heard where its poster stands. One preview is made for as long as the component
 * is mounted, and its state, read as `phase`, decides what is seen: the poster, the poster
 * loading, a note of failure, or the stage. Pressing play hands the stage's element and `prepare`
 * to that preview, and the stop button of `StagedPreview` calls the preview's own `stop`.
 */
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { createSongPreview } from '../../window/previews/song-preview';
import { useSpell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';
import { PreviewPoster } from './preview-poster';
import { SongPosterCaptions, type SongPosterText } from './song-poster-captions';
import { StagedPreview } from './stage/staged-preview';
import { usePreviewStage } from './stage/use-preview-stage';

export interface SongInlinePreviewProps {
  readonly posterUrl: string | null;
  /** A colour, where there is no picture. */
  readonly fill?: string | null;
  readonly text: SongPosterText | null;
  /** Answers the song's slide; null when it can't be played. */
  readonly prepare: () => Promise<PreparedSlide | null>;
  /** The poster alone. */
  readonly withheld?: boolean;
}

/** A song's poster, and half a minute of the song in its place. */
export function SongInlinePreview({ posterUrl, fill, text, prepare, withheld = false }: SongInlinePreviewProps) {
  const ports = usePreviewStage();
  // The initialiser runs once, so re-rendering keeps the same preview with the ports it was first
  // given.
  const [preview] = useState(() => createSongPreview(ports));
  useEffect(() => preview.follow(), [preview]);
  const phase = useStore(preview.state);
  // `StagedPreview` keeps the stage mounted but hidden behind the poster, so the element is there
  // before the first play.
  const stage = useRef<HTMLDivElement>(null);
  const spell = useSpell();
  // While loading and after a failure the poster stays, because it carries the loading state and
  // the message.
  const isPlaying = phase === 'playing';

  return (
    <StagedPreview isPlaying={isPlaying} stage={stage} onStop={preview.stop} data-song-inline-preview={phase}>
      <PreviewPoster
        posterUrl={posterUrl}
        posterFill={fill ?? 'var(--surface-stage)'}
        title={text?.title}
        loading={phase === 'loading'}
        onPlay={withheld ? undefined : () => stage.current && void preview.play(stage.current, prepare)}
        overlay={
          <>
            {text && <SongPosterCaptions text={text} />}
            {phase === 'failed' && (
              <span className="qx-on-picture" role="status">
                <Icon name="triangle-exclamation" />
                {spell('This preview couldn’t play.')}
              </span>
            )}
          </>
        }
      />
    </StagedPreview>
  );
}
