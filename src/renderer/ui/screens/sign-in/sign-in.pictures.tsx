/*
 * Builds named pictures of the whole window at the sign-in view, over a test bridge with fixed
 * answers. Each one may click a single element, found by its selector, to reach its state, and may
 * override some of the shared answers.
 */
import { AppRoot } from '../../frame/app-root';
import type { Picture, Pictures } from '../../pictures/picture';
import { type Answers, createTestBridge } from '../../testing/test-bridge';
import { createShellStore } from '../../window/state/shell-store';
import { screens } from '../screens';

const ann = { id: 'ann', email: 'miriam@stmark.example', name: 'Miriam', initial: 'M', countryCode: 'GB' };
const answers: Answers = {
  'store:get': (key) => (key === 'customer' ? ann : null),
  'settings:get-app-version': () => '3.1.0',
  'device:get-id': () => '7d1c0f4e-52ab-4c0e-9a31-b8e26f50d917',
  'auth:start-flow': () => ({ success: false, reason: 'connection', error: '', reference: '7K2M-04QX' }),
};

/** The whole window: the picture behind the card is the page's. */
const signIn = (press?: string, more: Answers = {}): Picture => ({
  view: (
    <AppRoot
      screens={screens}
      api={createTestBridge({ answers: { ...answers, ...more } }).api}
      store={createShellStore({ view: 'login', sessionSignedIn: false })}
    />
  ),
  ...(press && { act: (page: HTMLElement) => page.querySelector<HTMLElement>(press)?.click() }),
});

/**
 * The error picture relies on the shared start-flow answer, which fails. In account-switch ben
 * signs in while ann is stored, so the differing ids bring up the question.
 */
export default {
  rest: () => signIn(),
  error: () => signIn('#loginBtn'),
  help: () => signIn('#loginHelpLink'),
  'account-switch': () =>
    signIn('#loginBtn', { 'auth:start-flow': () => ({ success: true, profile: { ...ann, id: 'ben' } }) }),
} satisfies Pictures;
