/*
 * Looks up the icon and the title for the way an item is granted, and draws nothing where there is
 * none.
 */
import { ACCESS_GRANT_COPY } from '../../../../shared/customer-copy/files';
import type { AccessArm } from '../../../../shared/files/access-type';
import { useSpell } from '../../window/spelling/spelling';

/**
 * The record's type demands an entry for each arm, so the lookup needs no fallback.
 */
const MARKS: Readonly<Record<AccessArm, { readonly icon: string; readonly title: string }>> = {
  free: { icon: 'bookmark', title: ACCESS_GRANT_COPY.freeLabel },
  subscription: { icon: 'circle-check', title: ACCESS_GRANT_COPY.subscriptionLabel },
  stock: { icon: 'wand-magic-sparkles', title: ACCESS_GRANT_COPY.stockLabel },
  user_media: { icon: 'user', title: ACCESS_GRANT_COPY.cloudPlaylistLabel },
};

/** How the customer comes to have an item, at its row's end. */
export function AccessMark({ arm }: { readonly arm: AccessArm | null }) {
  const spell = useSpell();
  // Comes after the hook, as React needs the same hooks on each render.
  if (!arm) return null;
  const { icon, title } = MARKS[arm];
  return <i className={`fa-solid fa-${icon}`} title={spell(title)} aria-hidden="true" />;
}
