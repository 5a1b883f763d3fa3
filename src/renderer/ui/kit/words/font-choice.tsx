import {
  resolveTextFontFamily,
  TEXT_FONT_FAMILIES,
  type TextFontFamily,
} from '../../../../shared/slides/look/appearance';

/** The faces of a slide's words, each drawn in itself. The browser's own list knows its keys, its place and its way out. */
export function FontChoice({
  value,
  onChange,
  ariaLabel,
}: {
  readonly value: TextFontFamily;
  readonly onChange: (family: TextFontFamily) => void;
  readonly ariaLabel: string;
}) {
  return (
    <select
      className="form-select"
      aria-label={ariaLabel}
      style={drawnIn(value)}
      value={value}
      onChange={({ currentTarget }) => onChange(resolveTextFontFamily(currentTarget.value))}
    >
      {TEXT_FONT_FAMILIES.map((family) => (
        <option key={family} value={family} style={drawnIn(family)}>
          {family}
        </option>
      ))}
    </select>
  );
}

const drawnIn = (family: TextFontFamily) => ({ fontFamily: `"${family}", sans-serif` });
