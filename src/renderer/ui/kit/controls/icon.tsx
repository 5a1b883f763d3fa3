/** A glyph of the icon font, by its name there; screen readers pass over it. */
export function Icon({
  name,
  face = 'solid',
  className = '',
}: {
  readonly name: string;
  readonly face?: 'solid' | 'regular';
  readonly className?: string;
}) {
  return <i className={`fa-${face} fa-${name} ${className}`.trimEnd()} aria-hidden="true" />;
}
