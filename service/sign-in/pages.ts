/*
 * Writes the pages of the sign-in as HTML strings and keeps nothing itself. `accountsPage` repeats
 * the request's parameters as hidden fields in each of its forms, so whichever button is pressed
 * sends them along with the choice. The other page only gives a reason why signing in can't go on.
 */
import type { Account } from '../accounts';
import { pageOf } from '../pages/brand';
import { markup } from '../pages/markup';

/** Asks who is signing in. The request goes back with the answer. */
export function accountsPage({
  accounts,
  request,
  isNew,
}: {
  accounts: readonly Account[];
  request: URLSearchParams;
  /**
   * Opens the form for a new account from the start; otherwise it is folded away.
   */
  isNew: boolean;
}): string {
  const known = accounts.map(
    ({ username, name, subscribes }) => markup`
      <button class="account" name="account" value="${username}">
        <b aria-hidden="true">${name.charAt(0)}</b><span>${name}</span>
        <small>${subscribes ? 'With a subscription' : 'Without a subscription'}</small>
      </button>`,
  );
  // Going through the entries keeps repeated names: a parameter given twice becomes two fields, in
  // the same order.
  const asked = [...request].map(([name, value]) => markup`<input type="hidden" name="${name}" value="${value}">`);
  // The `account` value tells the answers apart: a username, `new` together with a name and an
  // email, or an empty one for Deny. The forms name no action, so they post to the address the
  // page was opened at.
  return pageOf(
    'Sign in to Lumaret',
    'sign-in',
    markup`<main>
    <header>
      <img src="/brand/icon.svg" alt="">
      <h1>Who is signing in?</h1>
      <p>Lumaret Player opens again when you have chosen.</p>
    </header>
    <form method="post">${asked}${known}</form>
    <details ${isNew && markup`open`}>
      <summary>Create a free account</summary>
      <form method="post">${asked}
        <label>Name <input name="name" autocomplete="off" required maxlength="80"></label>
        <label>Email <input name="email" type="email" autocomplete="off" required maxlength="120"></label>
        <button class="main" name="account" value="new">Create account</button>
      </form>
    </details>
    <form method="post">${asked}<button class="quiet" name="account" value="">Deny</button></form>
  </main>`,
  );
}

/**
 * The reason is put in as text, so markup in it would be shown and not obeyed.
 */
export const wrongRequestPage = (reason: string): string =>
  pageOf(
    'Lumaret',
    'sign-in',
    markup`<main><header><img src="/brand/icon.svg" alt=""><h1>This link can't sign you in</h1><p>${reason}</p></header></main>`,
  );
