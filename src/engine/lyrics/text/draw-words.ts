import { createStageElement } from '../../stack/stage-styles';
import type { Column, WordRow } from './columns';

const NO_BREAK_SPACE = '\u00a0';

/** A row of words, with their chords above them where these are shown. Its size is that of the element it is put in. */
export function drawRow(page: Document, { columns, isResponse }: WordRow, withChords: boolean): HTMLElement {
  const row = createStageElement(page, 'qx-lyric-line');
  row.classList.toggle('qx-lyric-response', isResponse);
  const groups = withChords ? chordGroups(columns) : [columns.filter(({ word }) => word !== '')];
  row.append(...groups.map((group) => drawGroup(page, group, withChords)));
  return row;
}

/** A chord with all the words up to the next one: it may reach over them, but never into that chord. */
function chordGroups(columns: readonly Column[]): Column[][] {
  const groups: Column[][] = [];
  for (const column of columns) {
    const group = groups.at(-1);
    if (group && column.chords.length === 0) group.push(column);
    else groups.push([column]);
  }
  return groups;
}

/** Every group has a row for chords, so that all words stand on one line. */
function drawGroup(page: Document, group: readonly Column[], withChords: boolean): HTMLElement {
  const column = createStageElement(page, 'qx-lyric-column');
  if (withChords) column.append(drawChord(page, group[0]?.chords.join(' ') || NO_BREAK_SPACE));
  const words = group.map(({ word }) => word).join(' ');
  column.append(drawText(page, 'qx-lyric-word', words || NO_BREAK_SPACE));
  return column;
}

export function drawChord(page: Document, symbol: string): HTMLElement {
  return drawText(page, 'qx-lyric-chord', symbol);
}

export function drawText(page: Document, className: string, text: string): HTMLElement {
  const element = createStageElement(page, className);
  element.textContent = text;
  return element;
}
