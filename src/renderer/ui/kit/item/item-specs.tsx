import { Spell } from '../../shell/spelling/spelling';
import { PanelSection } from '../panel/panel';

export interface Specification {
  readonly heading?: string | null;
  readonly value?: string | null;
}

/** A field of an item's document as text: the catalogue sends some as numbers. */
export function toSpecText(value: unknown): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? String(value) : null;
  return typeof value === 'string' && value ? value : null;
}

export const usableSpecs = (specifications: readonly Specification[] | null | undefined) =>
  (specifications ?? []).flatMap(({ heading, value }) => (heading && value ? [{ heading, value }] : []));

/** What an item is, in pills, and its seller's words about it. */
export function ItemSpecs({
  specifications,
  description,
  showDescription,
  specificationHeading = 'Specification:',
}: {
  readonly specifications: readonly Specification[] | null | undefined;
  readonly description?: string | null | undefined;
  readonly showDescription: boolean;
  readonly specificationHeading?: string;
}) {
  const specs = usableSpecs(specifications);
  return (
    <>
      {specs.length > 0 && (
        <PanelSection title={specificationHeading}>
          <div className="qx-specs">
            {specs.map(({ heading, value }) => (
              <span key={`${heading} ${value}`}>
                <b>{heading}:</b> {value}
              </span>
            ))}
          </div>
        </PanelSection>
      )}
      {showDescription && description && (
        <PanelSection title="Description:">
          <div className="qx-detail">
            <Spell>{description}</Spell>
          </div>
        </PanelSection>
      )}
    </>
  );
}
