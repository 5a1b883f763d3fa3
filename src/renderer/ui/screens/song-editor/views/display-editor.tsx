/*
 * Shows a smaller editor: a preview beside the background, lyrics and chords cards, with no song
 * order, mixer or transport bar. Opening the picker hides the options in place, and a choice or a
 * close brings them back. The cards work on the edit in the shared context, so only the open state
 * of the picker is kept here.
 */
import { useState } from 'react';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import './editor-columns.css';
import { EditorFrame } from './frame/editor-frame';
import { BackgroundCard } from './options/background-card';
import { BackgroundPicker } from './options/background-picker';
import { ChordsCard, LyricsCard } from './options/display-cards';
import { PreviewCard } from './preview/preview-card';

/** Only how a song is shown, beside a large preview of it. */
export function DisplayEditor() {
  const [isChoosing, setIsChoosing] = useState(false);
  const spell = useSpell();
  // No isAside is passed, so the frame steps aside only when the shell is in playback mode.
  return (
    <EditorFrame>
      <div className="qx-editor-columns qx-display-columns">
        <PreviewCard className="qx-editor-column" />
        {isChoosing && <BackgroundPicker onClose={() => setIsChoosing(false)} />}
        <aside className="qx-editor-column qx-editor-options" aria-label={spell('Options')} hidden={isChoosing}>
          <div className="qx-editor-scroll qx-groups qx-scroll" data-reveals>
            <section>
              <div className="qx-section-head">
                <h2 className="qx-caption">
                  <Spell>Display</Spell>
                </h2>
              </div>
              <BackgroundCard onChoose={() => setIsChoosing(true)} />
              <LyricsCard />
              <ChordsCard />
            </section>
          </div>
        </aside>
      </div>
    </EditorFrame>
  );
}
