/** A player without a position to seek refuses, so that a control can switch its position bar off. */
export class NotSeekable extends Error {
  override readonly name = 'NotSeekable';

  constructor(readonly player: string) {
    super(`${player} is not seekable — its capabilities declare seekable: false.`);
  }
}
