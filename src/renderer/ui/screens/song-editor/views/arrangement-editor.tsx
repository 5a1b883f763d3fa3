/*
 * Lays out the full song editor: the song order, then either the option cards or the background
 * picker, and a transport bar underneath unless the editor is still. Local state for the open
 * picker, the open mixer and the preview width decides how wide the columns are, and the cards
 * report back through callbacks. The edit itself lives in the shared editor context, so the cards
 * read and change it there and this component never passes it on.
 */
import { useRef, useState } from 'react';
import { scrollWithin } from '../../../kit/scroll-within';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { useEditor } from './editor-context';
import './editor-columns.css';
import { EditorFrame } from './frame/editor-frame';
import { BackgroundCard } from './options/background-card';
import { BackgroundPicker } from './options/background-picker';
import { CuesCard } from './options/cues-card';
import { ChordsCard, LyricsCard } from './options/display-cards';
import { KeyTempoCard } from './options/key-tempo-card';
import { MixerCard } from './options/mixer-card';
import { SongOrder } from './order/song-order';
import { PreviewButton, PreviewCard } from './preview/preview-card';
import { TransportBar } from './preview/transport-bar';
import { useFullPlayer } from './preview/use-full-player';
import { type PreviewWidth, WidthChoice } from './preview/width-choice';

/** All of a song's arrangement: its order, its sound and its looks. */
export function ArrangementEditor() {
  const { isStill } = useEditor();
  const [isChoosing, setIsChoosing] = useState(false);
  const [isMixing, setIsMixing] = useState(false);
  const [width, setWidth] = useState<PreviewWidth>('narrow');
  const player = useFullPlayer();
  const columns = useRef<HTMLDivElement>(null);
  const spell = useSpell();
  // The picker and the open mixer need the wide columns whatever width is chosen. The chosen width
  // is left alone, so closing them brings it back.
  const isWide = isChoosing || isMixing || width === 'wide';
  // With the mixer open and a narrow preview this gives "qx-editor-columns wide for-mixer"; with a
  // wide preview the last class is left out, and false entries are filtered away before the join.
  const look = ['qx-editor-columns', isWide && 'wide', isMixing && width === 'narrow' && 'for-mixer'];

  // Looks for the row inside these columns only. CSS.escape lets an id with quotes or brackets
  // stand in the selector, which would otherwise throw. An id without a row is passed over.
  function showRow(itemId: string): void {
    const row = columns.current?.querySelector(`[data-row-id="${CSS.escape(itemId)}"]`);
    if (row?.parentElement) scrollWithin(row.parentElement, row);
  }

  // The options are hidden while the picker is open, not unmounted, so the cards keep their local
  // state, such as the cue switches and the full mix they follow.
  return (
    <EditorFrame isAside={player.isAside}>
      <div ref={columns} className={look.filter(Boolean).join(' ')}>
        <SongOrder />
        {isChoosing && <BackgroundPicker onClose={() => setIsChoosing(false)} />}
        <aside className="qx-editor-column qx-editor-options" aria-label={spell('Options')} hidden={isChoosing}>
          <div className="qx-editor-scroll qx-groups qx-scroll" data-reveals>
            <PreviewCard
              width={<WidthChoice value={width} isHeld={isMixing} onChange={setWidth} />}
              play={
                <>
                  <PreviewButton onClick={() => void player.open()} />
                  {player.refusal && (
                    <p className="qx-note qx-tone-warning" role="alert">
                      <Spell>{player.refusal}</Spell>
                    </p>
                  )}
                </>
              }
            />
            <section>
              <h2 className="qx-caption">
                <Spell>Arrangement</Spell>
              </h2>
              <MixerCard isOpen={isMixing} onOpen={setIsMixing} />
              <KeyTempoCard />
            </section>
            <section>
              <h2 className="qx-caption">
                <Spell>Display</Spell>
              </h2>
              <BackgroundCard onChoose={() => setIsChoosing(true)} />
              <LyricsCard />
              <ChordsCard />
            </section>
            {!isStill && (
              <section>
                <h2 className="qx-caption">
                  <Spell>Options</Spell>
                </h2>
                <CuesCard />
              </section>
            )}
          </div>
        </aside>
      </div>
      {!isStill && <TransportBar onShowRow={showRow} />}
    </EditorFrame>
  );
}
