/*
 * Signs customers in through the browser and hands out their tokens. The page offers the accounts,
 * its form turns the choice into a code sent back by redirect, and the token route trades that
 * code, or a refresh token, for a new pair. These routes store nothing about a sign-in under way:
 * the code itself carries the username and a hash of application, return address and PKCE
 * challenge, which the token route works out again and compares. The only state they keep is the
 * set of used tickets.
 */
import { createHash, randomUUID } from 'node:crypto';
import { ACCESS, type Account, type Accounts } from '../accounts';
import { html, json, redirect } from '../http/answer';
import { readForm } from '../http/asked';
import type { Routes } from '../http/routes';
import type { Tickets } from '../tickets';
import { accountsPage, wrongRequestPage } from './pages';

export interface SignInPorts {
  readonly accounts: Accounts;
  readonly tickets: Tickets;
  /**
   * In seconds; it sets the life of the access token and is also what the client is told as
   * expires_in.
   */
  readonly accessTokenSec: number;
}

/** The applications that may sign people in, and where their browsers are sent back to. */
const CLIENTS: Readonly<Record<string, readonly string[]>> = {
  razudurizeror_desktop: ['razudurizeror://oauth/callback', 'lumaretplayerpreview://oauth/callback'],
};

const CODE_LIFE_SEC = 600;
/**
 * Comes to 15,552,000 seconds, or 180 days, and starts afresh with each renewal, since that issues
 * a new refresh token.
 */
const REFRESH_LIFE_SEC = 180 * 24 * 3600;

/** Signing in with the browser: an authorisation code with PKCE, and tokens that are renewed. */
export function signInRoutes({ accounts, tickets, accessTokenSec }: SignInPorts): Routes {
  /** A code and a refresh token are good for one use. */
  const spent = new Set<string>();
  // There is no await between the look into the set and the adding, so two requests with the same
  // ticket can't both succeed. Only a ticket that could be read is added; unknown strings leave
  // the set as it was.
  const spend = (use: string, ticket: string): string | null => {
    if (spent.has(ticket)) return null;
    const value = tickets.read(use, ticket);
    if (value !== null) spent.add(ticket);
    return value;
  };

  function tokensFor(username: string) {
    return json({
      access_token: tickets.issue(ACCESS, username, accessTokenSec),
      refresh_token: tickets.issue('refresh', username, REFRESH_LIFE_SEC),
      token_type: 'Bearer',
      expires_in: accessTokenSec,
      scope: SCOPE,
    });
  }

  return {
    async 'GET /oauth/authorize'({ query }) {
      const wrong = faultOf(query);
      if (wrong) return html(wrongRequestPage(wrong), 400);
      return html(
        accountsPage({ accounts: await accounts.all(), request: query, isNew: query.get('prompt') === 'signup' }),
      );
    },

    async 'POST /oauth/authorize'(asked) {
      const form = await readForm(asked);
      // Checked again although the page was checked before: this form comes from the browser, and
      // the redirect below goes to the address it names.
      const wrong = faultOf(form);
      if (wrong) return html(wrongRequestPage(wrong), 400);
      const account = await chosen(form, accounts);
      const state = form.get('state') ?? '';
      const answer = account
        ? {
            code: tickets.issue(
              'code',
              `${account.username} ${bindingOf(form, form.get('code_challenge'))}`,
              CODE_LIFE_SEC,
            ),
          }
        : { error: 'access_denied', error_description: 'You chose not to sign in.' };
      return redirect(`${form.get('redirect_uri')}?${new URLSearchParams({ ...answer, state })}`);
    },

    async 'POST /oauth/token'(asked) {
      const form = await readForm(asked);
      const isFirst = form.get('grant_type') === 'authorization_code';
      if (!isFirst) {
        const username = spend('refresh', form.get('refresh_token') ?? '');
        return username === null ? refused('The refresh token is spent or unknown.') : tokensFor(username);
      }
      // The value is the username, a space and the binding, so a username must not contain a
      // space. A refused code leaves binding undefined, which equals no hash. The code is used up
      // even if the comparison below fails.
      const [username = '', binding] = spend('code', form.get('code') ?? '')?.split(' ') ?? [];
      const challenge = createHash('sha256')
        .update(form.get('code_verifier') ?? '')
        .digest('base64url');
      if (binding !== bindingOf(form, challenge)) return refused("The code is spent, or somebody else's.");
      return tokensFor(username);
    },

    'GET /v2/me/profile': accounts.signedIn((_, { username, email, name, country }) =>
      json({
        profile: { user: { username, email, name, initial: name.charAt(0) }, preferences: { country_code: country } },
      }),
    ),
  };
}

const SCOPE =
  'customer:profile:read customer:library:read customer:orders:read customer:player:read customer:player:write';

const refused = (error_description: string) => json({ error: 'invalid_grant', error_description }, 400);

/** A code only helps the application that asked for it. */
const bindingOf = (form: URLSearchParams, challenge: string | null): string =>
  createHash('sha256')
    .update(`${form.get('client_id')} ${form.get('redirect_uri')} ${challenge}`)
    .digest('base64url');

function faultOf(request: URLSearchParams): string | null {
  const places = CLIENTS[request.get('client_id') ?? ''];
  if (!places) return 'This application is not known here.';
  if (!places.includes(request.get('redirect_uri') ?? '')) return 'The way back to the application is not its own.';
  if (request.get('response_type') !== 'code') return 'Only a code is given out.';
  // A SHA-256 hash has 32 bytes, which base64url without padding writes in 43 characters.
  const isProven = request.get('code_challenge_method') === 'S256' && request.get('code_challenge')?.length === 43;
  return isProven ? null : 'The application must prove that the code is for it.';
}

async function chosen(form: URLSearchParams, accounts: Accounts): Promise<Account | null> {
  const name = form.get('name')?.trim() ?? '';
  // An account that isn't found gives null, which the caller turns into access_denied.
  if (form.get('account') !== 'new') return accounts.find(form.get('account') ?? '');
  return accounts.signUp({
    name: name || 'New customer',
    email: form.get('email') || `${randomUUID()}@lumaret.example`,
  });
}
