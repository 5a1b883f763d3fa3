import { type ReactNode, useId } from 'react';
import { MULTITRACK_NOTICE_COPY, SONG_UPGRADE_COPY } from '../../../../shared/customer-copy/song-upgrades';
import { Spell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';

/** What a song's panel says of its multitrack version: a welcome, an offer, or a reminder that videos of songs end. */
export type MultitrackNotice = 'new' | 'offer' | 'urged';

const COPY = MULTITRACK_NOTICE_COPY;
const NOTICES = {
  new: { icon: 'wand-magic-sparkles', tone: 'success', title: COPY.newTitle, body: COPY.newBody },
  offer: { icon: 'wave-square', tone: 'success', title: COPY.offerTitle, body: COPY.offerBody },
  urged: { icon: 'triangle-exclamation', tone: 'warning', title: COPY.urgedTitle, body: COPY.urgedBody },
} as const satisfies Record<MultitrackNotice, object>;

export function MultitrackBanner({
  notice,
  children,
}: {
  readonly notice: MultitrackNotice;
  /** What can be done about it. */
  readonly children?: ReactNode;
}) {
  const { icon, tone, title, body } = NOTICES[notice];
  const titleId = useId();
  return (
    <section className={`qx-notice qx-offer qx-tone-${tone}`} data-multitrack-notice={notice} aria-labelledby={titleId}>
      <Icon name={icon} />
      <div className="qx-row-words">
        <div id={titleId}>
          <Spell>{title}</Spell>
        </div>
        <div>
          <Spell>{body}</Spell>
        </div>
        {children}
      </div>
    </section>
  );
}

/** The same in one line, under an item's title. */
export function MultitrackNoticeLine({ notice }: { readonly notice: MultitrackNotice }) {
  const { icon, title } = NOTICES[notice];
  return (
    <div className="qx-detail qx-note qx-tone-success" data-multitrack-notice={notice}>
      <Icon name={icon} />
      <Spell>{title}</Spell>
    </div>
  );
}

/** The line of a song's row in Downloads, which agrees with its panel. */
export const upgradeRowLine = (notice: MultitrackNotice): string =>
  notice === 'urged' ? COPY.olderFormat : SONG_UPGRADE_COPY.available;
