/*
 * Draws the bar under the song preview: a play button, a Continue button while a pad holds, and
 * the song's strip. Playback state comes from the preview store, and the arrangement and tempo
 * from the edit. The strip is built in two stages: songStripOf gives a function for the song and
 * its arrangement, and each render calls that with the current position. What a tap on the strip
 * does depends on the status, since it reaches the preview while playing and shows the row
 * otherwise.
 */
import { useMemo } from 'react';
import { songStripOf } from '../../../../../../shared/songs/strip/drawn/song-strip';
import { playbackRateOf } from '../../../../../../shared/timing/key-tempo';
import { round } from '../../../../../../shared/values/rounding';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ContinueButton, SongBar } from '../../../../kit/strip/song-bar';
import { useSpell } from '../../../../window/spelling/spelling';
import { orderRows } from '../../facts/order/section-rows';
import { useEdit, useEditor, usePreview } from '../editor-context';

/** Plays the edit on this computer, from its strip. */
export function TransportBar({ onShowRow }: { readonly onShowRow: (itemId: string) => void }) {
  const { opening, preview } = useEditor();
  const { status, padAvailable, missingPadKey, order, planSec, durationSec, pad } = usePreview((state) => state);
  const items = useEdit(({ arrangement }) => arrangement.items);
  const tempoPercent = useEdit((edit) => edit.tempoPercent);
  const isPlaying = status === 'playing';
  // Decides both how the strip is drawn and whether a tap on a pad is listened to, so the two
  // can't disagree.
  const canPad = isPlaying && padAvailable;
  const { song, recordingEndSec } = opening;
  // The position isn't among the dependencies, so playback moving on doesn't rebuild the strip.
  const strip = useMemo(
    () => songStripOf({ song, recordingEndSec, items, padAvailable: canPad }, order),
    [song, recordingEndSec, items, canPad, order],
  );
  // Stands in for the total while the preview's own duration is zero.
  const editSec = useMemo(() => orderRows(song, items, recordingEndSec).durationSec, [song, items, recordingEndSec]);
  // Song seconds become seconds on the clock: at a playback rate of 1.25, 100 seconds of song are
  // shown as 80.
  const heard = (seconds: number) => round(seconds / playbackRateOf(tempoPercent), 3);
  const buttons = (
    <>
      <PlayButton isPlaying={isPlaying} isDisabled={status === 'starting'} />
      {pad?.holding && <ContinueButton onContinue={preview.continueSong} />}
    </>
  );
  // Without a strip there is nothing to tap or seek, but the buttons still have to be reachable.
  if (!strip) return <footer className="qx-editor-bar qx-steps-back">{buttons}</footer>;
  return (
    <footer className="qx-steps-back">
      <SongBar
        view={strip({ planSec, pad, nextFixed: false })}
        buttons={buttons}
        elapsedSec={heard(planSec)}
        totalSec={heard(durationSec || editSec)}
        onTapItem={isPlaying ? preview.tapItem : onShowRow}
        onTapPad={canPad ? preview.tapPad : undefined}
        missingPadKey={missingPadKey}
        onSeek={isPlaying || status === 'paused' ? preview.seekTo : undefined}
      />
    </footer>
  );
}

function PlayButton({ isPlaying, isDisabled }: { readonly isPlaying: boolean; readonly isDisabled: boolean }) {
  const { preview } = useEditor();
  const name = useSpell()(isPlaying ? 'Pause' : 'Play');
  return (
    <Button
      variant="primary"
      className="playback-play-btn"
      aria-label={name}
      disabled={isDisabled}
      onClick={() => void preview.playPause()}
    >
      <Icon name={isPlaying ? 'pause' : 'play'} />
    </Button>
  );
}
