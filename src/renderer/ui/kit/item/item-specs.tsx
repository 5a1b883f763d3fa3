/*
 * Draws up to two sections of a panel: the specifications that usableSpecs lets through, and the
 * description. Each goes together with its heading when it has nothing to show, so an item with
 * neither draws nothing.
 */
import { type Specification, usableSpecs } from '../../../../shared/store/specifications';
import { Spell } from '../../window/spelling/spelling';
import { PanelSection } from '../panel/panel';

/** What an item is, in pills, and its seller's words about it. */
export function ItemSpecs({
  specifications,
  description,
  showDescription,
  specificationHeading = 'Specification:',
}: {
  readonly specifications: readonly Specification[] | null | undefined;
  readonly description?: string | null | undefined;
  /**
   * True isn't enough by itself: a description that is null or empty still gets no section.
   */
  readonly showDescription: boolean;
  readonly specificationHeading?: string;
}) {
  // Heading and value together make the React key, so a heading may come twice with different
  // values, but the same pair must not.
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
