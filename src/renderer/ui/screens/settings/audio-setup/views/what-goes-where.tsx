/*
 * Lists the device's outputs under a line on the state of the setup, with buttons that play a test
 * tone. Rows and problems are worked out again from the map, the layout and the number of outputs
 * on each render; the only state is the output whose tone was last unavailable. A click goes from
 * a row through `test` to the store, and the answer decides whether the help text at the bottom
 * gives way to a warning.
 */
import { useId, useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { AUDIO_SETUP_COPY, toneUnavailable } from '../facts/copy';
import { type OutputRow, outputRows } from '../facts/output-rows';
import { problemsOf, READY } from '../facts/status';
import type { Setup } from './setup';

/** Every output of the device, what it carries now, and a tone to hear where it leads. */
export function WhatGoesWhere({
  setup: { store, rig, map, device, sessionOpen },
  outputsWait,
}: {
  readonly setup: Setup;
  readonly outputsWait: boolean;
}) {
  // Null shows the ordinary help text. One number is enough, since the warning speaks of the
  // latest failed test and not of every output.
  const [silent, setSilent] = useState<number | null>(null);
  const id = useId();

  async function test(output: number) {
    const answer = await store.playTone(output, { sessionOpen });
    // 'busy' says nothing about the output, so an earlier warning stays as it is. Any other answer
    // replaces it, also one about another output: after 3 was unavailable, a tone that plays on 4
    // takes the warning about 3 away.
    if (answer !== 'busy') setSilent(answer === 'unavailable' ? output : null);
  }

  return (
    <section className="qx-outputs qx-scroll" aria-labelledby={id}>
      <h3 className="qx-caption" id={id}>
        <Spell>What goes where</Spell>
      </h3>
      <Status
        outputsWait={outputsWait}
        ready={READY[rig.layout]}
        problems={problemsOf(map, rig.layout, device.outputs)}
      />
      {outputRows(map, rig.layout, device.outputs).map((row) => (
        <Row
          key={`${row.use} ${row.outputs}`}
          row={row}
          onTest={sessionOpen || device.outputs < 2 ? null : (output) => void test(output)}
        />
      ))}
      {silent === null ? (
        <p className="qx-detail">
          <Spell>{sessionOpen ? AUDIO_SETUP_COPY.toneOutsideService : AUDIO_SETUP_COPY.toneHelp}</Spell>
        </p>
      ) : (
        <p className="qx-note qx-tone-warning" role="status">
          <Spell>{toneUnavailable(silent)}</Spell>
        </p>
      )}
    </section>
  );
}

function Status({
  outputsWait,
  ready,
  problems,
}: {
  readonly outputsWait: boolean;
  readonly ready: string;
  readonly problems: readonly string[];
}) {
  // Waiting comes first: while it lasts, neither the problems nor the ready line is shown.
  if (outputsWait) return <Line icon="clock" tone="warning" words={AUDIO_SETUP_COPY.waitsForPlaylistEnd} />;
  if (problems.length === 0) return <Line icon="circle-check" tone="success" words={ready} />;
  // The words are also the key, so two problems in one list must not read the same.
  return problems.map((problem) => <Line key={problem} icon="triangle-exclamation" tone="warning" words={problem} />);
}

const Line = ({ icon, tone, words }: { readonly icon: string; readonly tone: string; readonly words: string }) => (
  <p className={`qx-note qx-tone-${tone}`}>
    <Icon name={icon} />
    <Spell>{words}</Spell>
  </p>
);

/**
 * A null `onTest` leaves the buttons out, which is the case during a session or with fewer than
 * two outputs. Otherwise there is a button for each entry in `tones`; it says "Test" when the row
 * covers a single output, and "Test 3" for output 3 when the row covers more. An unused row has
 * just its label and title.
 */
function Row({ row, onTest }: { readonly row: OutputRow; readonly onTest: ((output: number) => void) | null }) {
  const { use, outputs, label, title, caption, tones } = row;
  const spell = useSpell();
  return (
    <div className={`qx-output qx-output-${use}`}>
      <span className="qx-section-bar" />
      <strong>
        <Spell>{label}</Spell>
      </strong>
      {use === 'unused' ? (
        <span>
          <Spell>{title}</Spell>
        </span>
      ) : (
        <>
          <span className="qx-actions">
            {onTest &&
              tones.map((output) => (
                <Button
                  key={output}
                  variant="ghost"
                  size="sm"
                  aria-label={spell(`Play a test tone on output ${output}`)}
                  onClick={() => onTest(output)}
                >
                  {spell(outputs.length === 1 ? 'Test' : `Test ${output}`)}
                </Button>
              ))}
          </span>
          <div>
            <Spell>{title}</Spell>
          </div>
          <div className="qx-detail">
            <Spell>{caption ?? ''}</Spell>
          </div>
        </>
      )}
    </div>
  );
}
