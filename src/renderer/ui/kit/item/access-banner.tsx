import { ACCESS_GRANT_COPY } from '../../../../shared/customer-copy/files';
import type { AccessType } from '../../../../shared/playback/prepared-slide';
import { Spell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';

/** Across a panel's top edge: where the item comes from. */
export interface AccessRibbon {
  readonly arm: string;
  readonly icon: string;
  readonly text: string;
}

/** The ribbon of what is on this computer; a store's item tells its own. */
export function accessBannerCopy(accessType: string | null): AccessRibbon | null {
  if (accessType === 'stock') {
    return { arm: 'stock', icon: 'wand-magic-sparkles', text: ACCESS_GRANT_COPY.stockLabel };
  }
  if (accessType === 'user_media') return { arm: 'user_media', icon: 'user', text: ACCESS_GRANT_COPY.userMediaLabel };
  return null;
}

/** The ribbon of a store's item; nothing else has one there. */
export function accessBadgeFor(accessType: AccessType | null, lapses: boolean): AccessRibbon | null {
  if (accessType !== 'store') return null;
  return lapses
    ? { arm: 'subscription', icon: 'circle-check', text: ACCESS_GRANT_COPY.subscriptionRibbon }
    : { arm: 'free', icon: 'bookmark', text: ACCESS_GRANT_COPY.freeLabel };
}

export function AccessBanner({ arm, icon, text }: AccessRibbon) {
  return (
    <div className={`access-banner access-banner-${arm.replace('_', '-')}`}>
      <Icon name={icon} /> <Spell>{text}</Spell>
    </div>
  );
}
