/*
 * Lays out the settings' pages: Page frames the scrolling content under a PageHead, SettingsGroup
 * gathers rows under an optional heading, and SettingRow sets words beside a control. Titles,
 * notes and labels are strings that go through Spell here, while children are drawn as they come.
 */
import { type ReactNode, useId } from 'react';
import { Spell } from '../../../../window/spelling/spelling';
import './page.css';

/** A page of the settings. */
export function Page({
  id,
  className = '',
  children,
  ...head
}: PageHeadProps & { readonly id: string; readonly className?: string; readonly children?: ReactNode }) {
  // Without a class name the template ends in a blank, which trimEnd takes off.
  return (
    <main className="qx-settings-page" id={id}>
      <div className={`qx-scroll qx-settings-scroll ${className}`.trimEnd()}>
        <header>
          <PageHead {...head} />
        </header>
        {children}
      </div>
    </main>
  );
}

export interface PageHeadProps {
  readonly title: string;
  readonly intro?: string;
  /** One of the pages that set up what plays. */
  readonly isPlayer?: boolean;
}

export function PageHead({ title, intro, isPlayer = false }: PageHeadProps) {
  return (
    <>
      {isPlayer && (
        <div className="qx-caption">
          <Spell>Player</Spell>
        </div>
      )}
      <h2 className="qx-title">
        <Spell>{title}</Spell>
      </h2>
      {intro && (
        <p>
          <Spell>{intro}</Spell>
        </p>
      )}
    </>
  );
}

/** The settings that act on one thing. */
export function SettingsGroup({
  title,
  note,
  children,
}: {
  readonly title?: string;
  readonly note?: string;
  readonly children?: ReactNode;
}) {
  // Made for each group, so that several on one page can each point at their own heading. Without
  // a title there is no heading to point at, and aria-labelledby is left undefined.
  const id = useId();
  return (
    <section className="qx-settings-group" aria-labelledby={title && id}>
      {title && (
        <h3 className="qx-caption" id={id}>
          <Spell>{title}</Spell>
        </h3>
      )}
      {note && (
        <p className="qx-detail">
          <Spell>{note}</Spell>
        </p>
      )}
      {children}
    </section>
  );
}

/** What is set at the left, what answers it at the right. */
export function SettingRow({
  label,
  description,
  more,
  children,
}: {
  readonly label: string;
  /**
   * Undefined is written out so that a caller may pass it on even where exactOptionalPropertyTypes
   * is set.
   */
  readonly description?: string | undefined;
  /** Under the description. */
  readonly more?: ReactNode;
  readonly children?: ReactNode;
}) {
  return (
    <div className="qx-setting">
      <span className="qx-row-words">
        <div>
          <Spell>{label}</Spell>
        </div>
        {description && (
          <div>
            <Spell>{description}</Spell>
          </div>
        )}
        {more}
      </span>
      {children}
    </div>
  );
}
