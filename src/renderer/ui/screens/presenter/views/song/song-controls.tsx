/*
 * Draws a folding card with the mixer and the chord rows of the song on air, or nothing when there
 * is no view of one. Whether it is open is kept in the playback store, so other parts of the
 * screen can open it and ask for a row, which useAskedRow then scrolls to.
 */
import { useEffect, useRef } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import type { SongControlsView } from '../../facts/song-controls';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { LiveSongMixer } from './live-song-mixer';
import './song-controls.css';
import { SongDisplayRows } from './song-display-rows';
import { useSongControls } from './use-song-controls';

/** Changes the song on air for this play alone: nothing of it is stored. */
export function SongControls() {
  const view = useSongControls();
  return view && <Card view={view} />;
}

function Card({ view }: { readonly view: SongControlsView }) {
  const { setSongControlsOpen, resetSongLive } = usePlayback();
  const isOpen = usePlaybackStore((state) => state.songControlsOpen);
  // Both refs are made on every render, as hooks must be, but they stay null while the card is
  // folded.
  const rows = { mixer: useRef<HTMLDivElement>(null), chords: useRef<HTMLDivElement>(null) };
  useAskedRow(isOpen, rows);
  const spell = useSpell();
  return (
    <section className="qx-song-controls">
      <button
        type="button"
        className="qx-fold"
        aria-expanded={isOpen}
        aria-label={spell(isOpen ? 'Hide song controls' : 'Show song controls')}
        onClick={() => setSongControlsOpen(!isOpen)}
      >
        <Icon name="sliders" />
        <span>
          <Spell>Song controls</Spell>
          <span className="qx-detail">
            <Spell>This song only</Spell>
          </span>
        </span>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} />
      </button>
      {isOpen && (
        <>
          <div ref={rows.mixer} className="qx-panel-section">
            <LiveSongMixer view={view} />
          </div>
          <div ref={rows.chords}>
            <SongDisplayRows view={view} />
          </div>
          <Button
            variant="ghost"
            size="sm"
            title={spell('Reset')}
            disabled={!view.changed}
            onClick={() => resetSongLive(view.slideId)}
          >
            <Spell>Reset</Spell>
          </Button>
        </>
      )}
    </section>
  );
}

type Row = 'mixer' | 'chords';

/** Brings a row into view that was asked for from elsewhere, once for each time. */
function useAskedRow(isOpen: boolean, rows: Readonly<Record<Row, { readonly current: HTMLElement | null }>>): void {
  const ask = usePlaybackStore((state) => state.songControlsAsk);
  // Starts at the count found on mount, so an ask made before the card was there is not answered.
  const answered = useRef(ask.count);
  // Without a dependency list this runs after every render, so an ask made while the card is
  // folded is met by the render that opens it.
  useEffect(() => {
    // If the count goes from 1 to 2 while folded, answered stays 1; opening scrolls and sets it to
    // 2, and folding and opening again does nothing.
    if (!isOpen || answered.current === ask.count) return;
    answered.current = ask.count;
    rows[ask.row].current?.scrollIntoView({ block: 'nearest' });
  });
}
