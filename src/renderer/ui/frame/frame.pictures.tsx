import { visibleSections } from '../../../shared/tenant/sections';
import type { Pictures } from '../pictures/picture';
import { BRAND_CONFIG } from '../testing/brand';
import { TitleBar } from './title-bar/title-bar';

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };
const sections = visibleSections(BRAND_CONFIG);

export default {
  'title-bar': () => ({ view: <TitleBar sections={sections} />, shell: { customer } }),
  'account-menu': () => ({
    view: <TitleBar sections={sections} />,
    shell: { customer },
    act: (page) => page.querySelector<HTMLElement>('#profileDropdownBtn')?.click(),
  }),
} satisfies Pictures;
