/** Why a pack isn't what the store should deliver: it would arrive so again. */
export class SongPackRefusal extends Error {
  override readonly name = 'SongPackRefusal';
  readonly kind: RefusalKind;
  /** For the field log: names of the manifest's and the pack's own, never a path. */
  readonly detail: string;

  constructor(kind: RefusalKind, detail: string) {
    super(`song pack refused: ${kind}`);
    this.kind = kind;
    this.detail = detail;
  }
}

export type RefusalKind = 'not-a-pack' | 'manifest-missing' | 'manifest' | 'membership' | 'standard-missing';
