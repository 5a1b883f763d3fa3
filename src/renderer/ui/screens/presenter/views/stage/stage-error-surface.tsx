import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';

/** A slide that can't be shown, to the operator alone: the room sees black. */
export function StageErrorSurface({
  sentence,
  mini = false,
}: {
  readonly sentence: string | null;
  /** Over a small picture, which has no room for words. */
  readonly mini?: boolean;
}) {
  if (!sentence) return null;
  return (
    <div role="alert" className={`qx-stage-error qx-locked-panel ${mini ? 'qx-stage-error-mini' : ''}`.trimEnd()}>
      <Icon name="triangle-exclamation" />
      <p className={mini ? 'visually-hidden' : undefined}>
        <Spell>{sentence}</Spell>
      </p>
    </div>
  );
}
