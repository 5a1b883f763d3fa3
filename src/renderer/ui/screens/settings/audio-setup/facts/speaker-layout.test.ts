/*
 * Runs speakerLayoutNotice on one device and varies the system's reading, the number of outputs
 * offered and the rig's layout.
 */
import { expect, it } from 'vitest';
import type { SpeakerLayoutReading } from '../../../../../../shared/ipc/shell';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import { DISCRETE_LABEL } from '../../../../../../shared/settings/speaker-layout';
import { speakerLayoutNotice } from './speaker-layout';

/**
 * Null labels count as an empty list, so a case has to bring its own to get "speakers".
 */
const READING: SpeakerLayoutReading = {
  uid: 'u',
  name: 'Desk',
  outputs: 8,
  labels: null,
  display: false,
  hasLayout: false,
  saved: false,
};

// A reading of 40 outputs offered as 32 gives no notice, because the count is capped at
// MAX_GRAPH_CHANNELS before the comparison.
it.each<[reading: Partial<SpeakerLayoutReading>, offered: number, layout: AudioRig['layout'], notice: string | null]>([
  [{ outputs: 16 }, 2, 'interface', 'hidden'],
  [{ outputs: 16, name: '' }, 2, 'interface', null],
  [{ outputs: 16, name: 'Des' }, 2, 'interface', null],
  [{}, 2, 'standard', 'hidden'],
  [{ display: true }, 2, 'standard', null],
  [{}, 4, 'standard', null],
  [{ outputs: 40 }, 32, 'interface', null],
  [{ labels: [1, 2, 3, 4, 5, 6] }, 8, 'interface', null],
  [{ labels: [1, 2, 3, 4, 5, 6, 33, 34, DISCRETE_LABEL] }, 8, 'interface', null],
  [{ labels: [1, 2, 3] }, 8, 'interface', 'speakers'],
  [{ labels: [1, 2, 3] }, 8, 'standard', null],
  [{ labels: [1, 2, DISCRETE_LABEL + 2] }, 8, 'interface', null],
  [{ saved: true }, 8, 'standard', 'replaced'],
])('says of %j, offered as %i outputs to a rig "%s": %s', (reading, offered, layout, notice) => {
  // "Desk" matches through the start "Desk (", while "Des" fails because "Des (" doesn't begin
  // this name.
  const device = { id: 'd', name: 'Desk (Aggregate)', outputs: offered };
  expect(speakerLayoutNotice({ ...READING, ...reading }, device, layout)).toBe(notice);
});
