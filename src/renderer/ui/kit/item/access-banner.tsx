import { ACCESS_GRANT_COPY } from '../../../../shared/customer-copy/files';
import { Spell } from '../../shell/spelling/spelling';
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

export function AccessBanner({ arm, icon, text }: AccessRibbon) {
  return (
    <div className={`access-banner access-banner-${arm.replace('_', '-')}`}>
      <Icon name={icon} /> <Spell>{text}</Spell>
    </div>
  );
}
