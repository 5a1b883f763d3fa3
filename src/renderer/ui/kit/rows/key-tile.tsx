/** The key of a pad, or its picture, as the transition panel and the presenter's queue show it. */
export function KeyTile({
  picture = null,
  word = null,
  warning = null,
  size,
  className = '',
  decorative = false,
}: {
  readonly picture?: string | null;
  readonly word?: string | null;
  readonly warning?: string | null;
  readonly size: 'panel' | 'compact';
  readonly className?: string;
  /** Said elsewhere already. */
  readonly decorative?: boolean;
}) {
  const look = ['qx-key-tile', `qx-key-tile-${size}`, word && 'qx-key-tile-auto', warning && 'qx-key-tile-missing'];
  return (
    <span className={[...look, className].filter(Boolean).join(' ')} aria-hidden={decorative || undefined}>
      {picture && <img src={picture} alt="" />}
      {word}
      {warning && <i className="fa-solid fa-triangle-exclamation" role="img" title={warning} aria-label={warning} />}
    </span>
  );
}
