/*
 * Finds out who a request comes from. A bearer token is read as a ticket for a username, which is
 * looked up among two built-in accounts and those that signed up, and the handler runs only when
 * an account is found. Signed-up accounts live in the records under their username and are read
 * anew for each lookup, so nothing has to be kept in step in memory.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, problem } from './http/answer';
import { type Asked, membersOf, textOf } from './http/asked';
import type { Handler } from './http/routes';
import type { Records } from './records';
import type { Tickets } from './tickets';

/** A customer. */
export interface Account {
  /** Their identity, and the name of their folder. */
  readonly username: string;
  readonly email: string;
  readonly name: string;
  readonly country: string;
  /** Without a subscription only what is free is theirs. */
  readonly subscribes: boolean;
}

export interface Accounts {
  all(): Promise<Account[]>;
  find(username: string): Promise<Account | null>;
  signUp(person: Pick<Account, 'name' | 'email'>): Promise<Account>;
  /** Hands the request on with whose it is; without a good token it is refused. */
  signedIn(answer: (asked: Asked, account: Account) => Answer | Promise<Answer>): Handler;
}

/** Both are always there to choose from. */
const SUBSCRIBER: Account = {
  username: 'maren',
  email: 'maren.holt@lumaret.example',
  name: 'Maren Holt',
  country: 'GB',
  subscribes: true,
};
const GUEST: Account = {
  username: 'jonas',
  email: 'jonas.reed@lumaret.example',
  name: 'Jonas Reed',
  country: 'GB',
  subscribes: false,
};

/** What a token is a ticket for. */
export const ACCESS = 'access';

export function createAccounts(records: Records, tickets: Tickets): Accounts {
  // The built-in accounts come first, so find would prefer them if a stored one had the same
  // username.
  async function all(): Promise<Account[]> {
    const names = await records.list('customers');
    const signedUp = await Promise.all(names.map((name) => records.read(`customers/${name}`)));
    return [SUBSCRIBER, GUEST, ...signedUp.map(readAccount)];
  }
  const find = async (username: string) => (await all()).find((account) => account.username === username) ?? null;

  return {
    all,
    find,
    async signUp({ name, email }) {
      // The username goes into record keys and folder names, so it is a random UUID and not made
      // from the name or email. Whoever signs up subscribes at once.
      const account = { username: randomUUID(), email, name, country: 'GB', subscribes: true };
      await records.write(`customers/${account.username}`, account);
      return account;
    },
    signedIn: (answer) => async (asked) => {
      const token = /^Bearer (.+)$/.exec(asked.headers.authorization ?? '')?.[1] ?? '';
      const username = tickets.read(ACCESS, token);
      // A token may outlive its account: if the username is no longer found, the answer is 401,
      // just as for a missing token.
      const account = username === null ? null : await find(username);
      return account
        ? answer(asked, account)
        : problem(401, 'unauthenticated', 'Please sign in', 'Your sign-in is missing or has run out.');
    },
  };
}

function readAccount(value: unknown): Account {
  // Stored values are untyped, so each member is read by itself. Only a real true counts as a
  // subscription; a missing value or the text "true" does not.
  const { username, email, name, country, subscribes } = membersOf(value);
  return {
    username: textOf(username),
    email: textOf(email),
    name: textOf(name),
    country: textOf(country),
    subscribes: subscribes === true,
  };
}
