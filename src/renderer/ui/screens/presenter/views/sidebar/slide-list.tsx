import { Fragment, memo, type RefObject, useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { mainOnlyNotice } from '../../../../../../engine/bus/channel-map';
import { soundOf } from '../../../../../../engine/players/slide-kind';
import { Icon } from '../../../../kit/controls/icon';
import { KeyTile } from '../../../../kit/rows/key-tile';
import { scrollWithin } from '../../../../kit/scroll-within';
import { stageFacts } from '../../../../window/playback/stage-facts';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import {
  type LogicalSlide,
  logicalPositionAt,
  logicalSlides,
  needsAutoPadPlaceholder,
} from '../../facts/running-order';
import { displayTitleOf } from '../../facts/slide-facts';
import { slideshowSubState } from '../../facts/slide-info';
import { queueThumbnailSource } from '../../facts/thumbnails';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import type { PlaybackState } from '../../state/state';
import { SlideThumb } from '../slide-thumb';

/** The running order, a slideshow as one. A press goes there. */
export function SlideList() {
  const slides = usePlaybackStore((state) => state.playlist?.slides);
  const onAir = usePlaybackStore(rowOnAir);
  const list = useRef<HTMLDivElement>(null);
  useRowInView(list, onAir);
  return (
    <section className="qx-all-slides">
      <div className="qx-section-head">
        <h3 className="qx-caption">
          <Spell>All Slides</Spell>
        </h3>
      </div>
      <div ref={list} className="qx-slide-list-scroll qx-rows">
        {logicalSlides(slides).map((row) => (
          <Fragment key={`${row.groupId ?? 'slide'}-${row.index}`}>
            <Row row={row} isActive={row.index === onAir} />
            {slides && needsAutoPadPlaceholder(row, slides) && <AutoPadRow />}
          </Fragment>
        ))}
      </div>
    </section>
  );
}

/** The first place of the row on air. */
const rowOnAir = ({ playlist, snapshot }: PlaybackState) =>
  logicalPositionAt(playlist?.slides, snapshot?.currentIndex)?.first ?? null;

/**
 * As it comes on air, and whenever there is less room: what opens above the list makes it smaller, and in a small window the
 * list itself lies further down the sidebar.
 */
function useRowInView(list: RefObject<HTMLElement | null>, onAir: number | null): void {
  useEffect(() => {
    const row = list.current?.querySelector(`[data-index="${onAir}"]`);
    if (!row) return;
    const resized = new ResizeObserver((frames) => {
      for (const { target } of frames) scrollWithin(target, row);
    });
    // Each is told of at once, too.
    for (const frame of [list.current, list.current?.closest('.qx-presenter-sidebar')]) frame && resized.observe(frame);
    return () => resized.disconnect();
  }, [list, onAir]);
}

/** Drawn anew only as it comes on air or leaves it. */
const Row = memo(function Row({ row, isActive }: { readonly row: LogicalSlide; readonly isActive: boolean }) {
  const { goToSlide } = usePlayback();
  return (
    <button
      type="button"
      className={`slide-list-item qx-slide-row ${isActive ? 'active' : ''}`.trimEnd()}
      data-index={row.index}
      aria-current={isActive || undefined}
      onClick={() => goToSlide(row.index)}
    >
      <SlideThumb className="qx-slide-thumb" source={queueThumbnailSource(row.slide)} />
      <span className="qx-row-words">
        <div className="qx-line">{displayTitleOf(row.slide)}</div>
        {isActive && <SlideshowCounter />}
        <MainOnlyNotice row={row} />
      </span>
      <span className="qx-slide-number">{row.number}</span>
    </button>
  );
});

function SlideshowCounter() {
  const spell = useSpell();
  const counter = usePlaybackStore(({ playlist, snapshot }) =>
    slideshowSubState(logicalPositionAt(playlist?.slides, snapshot?.currentIndex), spell),
  );
  return counter && <div className="qx-line">{counter}</div>;
}

/** Where songs play elsewhere than everything else, this says what doesn't go with them. */
function MainOnlyNotice({ row: { slide } }: { readonly row: LogicalSlide }) {
  const movedSongs = useStore(stageFacts, (facts) => facts.movedSongs);
  const outputs = movedSongs && mainOnlyNotice(movedSongs, soundOf(slide));
  if (!outputs) return null;
  return (
    <div className="qx-line">
      <Icon name="volume-high" /> <Spell>{mainOnlyCopy(outputs)}</Spell>
    </div>
  );
}

const mainOnlyCopy = ([first, second]: readonly number[]): string =>
  second === undefined ? `Plays on output ${first}` : `Plays on outputs ${first} and ${second}`;

/** The pad that follows a slideshow: its key is known only once the operator goes on. */
function AutoPadRow() {
  const spell = useSpell();
  return (
    <div
      className="qx-slide-row qx-auto-pad-row"
      role="note"
      aria-label={spell('Auto Key Pad, plays when you advance')}
    >
      <KeyTile size="compact" word="Auto" decorative />
      <span className="qx-row-words">
        <div>
          <Spell>Auto Key Pad</Spell>
        </div>
      </span>
      <span className="qx-slide-number" aria-hidden="true">
        —
      </span>
    </div>
  );
}
