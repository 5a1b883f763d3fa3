export interface SongSections {
  readonly sections: readonly { readonly id: string; readonly type: string }[];
}

/** The ids of the sections an arrangement can play, as recorded: all but the count-in. */
export function recordedOrder(song: SongSections): string[] {
  return recordedSections(song).map(({ id }) => id);
}

export function recordedSections<Section extends { readonly type: string }>(song: {
  readonly sections: readonly Section[];
}): Section[] {
  return song.sections.filter(({ type }) => type !== 'start');
}
