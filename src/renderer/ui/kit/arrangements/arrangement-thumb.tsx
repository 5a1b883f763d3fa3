import type { ShownBackground } from '../../../../shared/slides/look/song-background';
import { useBackgroundLook } from '../stills/use-stills';

/** What lies behind an arrangement's words, as small as a row. */
export function ArrangementThumb({ background }: { readonly background: ShownBackground | null }) {
  const { posterUrl, fill } = useBackgroundLook(background);
  return (
    <span className="qx-row-thumb" aria-hidden="true" style={fill ? { background: fill } : undefined}>
      {posterUrl && <img src={posterUrl} alt="" />}
    </span>
  );
}
