import { createHash, randomBytes } from 'node:crypto';

/**
 * Answers the sign-in page as a person with a browser would: as one of its accounts, or with '' to deny. Answers the link
 * that the browser hands to the application.
 */
export async function answerSignIn(authorizeUrl: string, account: string): Promise<string> {
  const page = await fetch(authorizeUrl);
  if (page.status !== 200) throw new Error(`The sign-in page refuses: ${await page.text()}`);
  const form = new URLSearchParams([...new URL(authorizeUrl).searchParams, ['account', account]]);
  const answer = await fetch(authorizeUrl, { method: 'POST', body: form, redirect: 'manual' });
  return answer.headers.get('location') ?? '';
}

const CLIENT = { client_id: 'razudurizeror_desktop', redirect_uri: 'razudurizeror://oauth/callback' };

/** What the application opens in the browser, and what it proves itself with afterwards. */
export function authorizeRequest(origin: string): { url: string; verifier: string } {
  const verifier = randomBytes(32).toString('base64url');
  const code_challenge = createHash('sha256').update(verifier).digest('base64url');
  const proof = { state: 'some-state', code_challenge, code_challenge_method: 'S256' };
  const query = new URLSearchParams({ response_type: 'code', ...CLIENT, scope: 'customer:profile:read', ...proof });
  return { url: `${origin}/oauth/authorize?${query}`, verifier };
}

export async function fetchTokens(origin: string, form: Readonly<Record<string, string>>) {
  const body = new URLSearchParams({ ...CLIENT, ...form });
  const answer = await fetch(`${origin}/oauth/token`, { method: 'POST', body });
  const told = (await answer.json()) as { readonly access_token: string; readonly refresh_token: string };
  return { status: answer.status, ...told };
}

/** The whole road; answers an access token. */
export async function signIn(origin: string, account = 'maren'): Promise<string> {
  const { url, verifier } = authorizeRequest(origin);
  const code = new URL(await answerSignIn(url, account)).searchParams.get('code') ?? '';
  const { access_token } = await fetchTokens(origin, {
    grant_type: 'authorization_code',
    code,
    code_verifier: verifier,
  });
  return access_token;
}
