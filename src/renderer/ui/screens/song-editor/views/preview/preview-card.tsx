/*
 * Frames the live preview with its background, download state, page tabs and play button. The
 * preview object draws into an element handed to it by ref, while React paints the background on
 * the element around it through a CSS variable. The play button only sends requests; its look
 * follows the status that the preview reports.
 */
import type { ReactNode } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import type { StyleValues } from '../../../../kit/controls/style-values';
import { Spell } from '../../../../window/spelling/spelling';
import { useEditor, usePreview } from '../editor-context';
import { ArrivalPill } from '../options/background-card';
import { useGround, useLanding, useShownBackground } from '../options/use-background';
import { useNews } from '../use-news';
import { PageTabs } from './page-tabs';
import './preview-card.css';

/** The song as it is edited, as the room would see it. */
export function PreviewCard({
  className = '',
  width,
  play,
}: {
  readonly className?: string;
  /** What it is as wide as. */
  readonly width?: ReactNode;
  /** Another way to hear it than in its place. */
  readonly play?: ReactNode;
}) {
  // When isStill is set no play control is drawn, not even one passed in as play.
  const { preview, isStill } = useEditor();
  const background = useShownBackground();
  // The landing value changes when the background's file completes, and that is the news on which
  // the preview is to be prepared again.
  useNews(useLanding(background), preview.prepareAgain);
  // The engine paints it under every slide: what was chosen is seen before its file is here.
  const ground: StyleValues = { '--qx-stage-ground': useGround(background) };
  return (
    <section className={`qx-preview-card qx-steps-back ${className}`.trimEnd()}>
      <div className="qx-section-head">
        <h2 className="qx-caption">
          <Spell>Preview</Spell>
        </h2>
        {width}
      </div>
      <div className="qx-poster" style={ground}>
        <div ref={preview.attach} className="qx-editor-stage" />
        <ArrivalPill background={background} />
      </div>
      <PageTabs />
      {!isStill && (play ?? <PlayHere />)}
    </section>
  );
}

function PlayHere() {
  const { preview } = useEditor();
  // The button is disabled while 'starting', so a second press can't reach playPause before the
  // first has taken effect. Any status but 'playing' shows the play icon.
  const status = usePreview((state) => state.status);
  return (
    <PreviewButton
      isPlaying={status === 'playing'}
      isDisabled={status === 'starting'}
      onClick={() => void preview.playPause()}
    />
  );
}

/**
 * Holds no state, so a host with its own way of playing can use the same button. With the defaults
 * it is an enabled button that reads 'Preview'.
 */
export function PreviewButton({
  isPlaying = false,
  isDisabled = false,
  onClick,
}: {
  readonly isPlaying?: boolean;
  readonly isDisabled?: boolean;
  readonly onClick: () => void;
}) {
  return (
    <Button variant="primary" pill disabled={isDisabled} onClick={onClick}>
      <Icon name={isPlaying ? 'pause' : 'play'} />
      <span>
        <Spell>{isPlaying ? 'Pause' : 'Preview'}</Spell>
      </span>
    </Button>
  );
}
