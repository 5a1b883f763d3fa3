import type { ArgsOf, CallRow, InvokeRow, NamespaceRows, ResultOf, SendRow } from '../../shared/ipc/define';

/** Where a module claims the channels that it answers. */
export interface ChannelRegistry {
  /** Answers requests; what the answer settles to, or its failure, reaches the window. */
  handle(channel: string, answer: (...args: unknown[]) => unknown): void;
  on(channel: string, listener: (...args: unknown[]) => void): void;
  /** Answers a page that waits, so the answer must be at hand. */
  handleSync(channel: string, answer: () => unknown): void;
}

/** One function for every member of a namespace. What a window hands over is unknown until it has been read. */
export type HandlersOf<Rows extends NamespaceRows> = { readonly [Member in keyof Rows]: HandlerOf<Rows[Member]> };

type HandlerOf<Row extends CallRow> = Row extends InvokeRow
  ? (...args: Unread<ArgsOf<Row>>) => ResultOf<Row> | Promise<ResultOf<Row>>
  : Row extends SendRow
    ? (...args: Unread<ArgsOf<Row>>) => void
    : () => ResultOf<Row>;

type Unread<Args extends readonly unknown[]> = { [Index in keyof Args]: unknown };

/** Claims every row of a namespace, in its order. */
export function register<Rows extends NamespaceRows>(
  registry: ChannelRegistry,
  rows: Rows,
  handlers: HandlersOf<Rows>,
): void;
export function register(
  registry: ChannelRegistry,
  rows: NamespaceRows,
  handlers: Readonly<Record<string, (...args: unknown[]) => unknown>>,
): void {
  for (const [member, { kind, channel }] of Object.entries(rows)) {
    const answer = (...args: unknown[]) => handlers[member]?.(...args);
    if (kind === 'invoke') registry.handle(channel, answer);
    else if (kind === 'send') registry.on(channel, answer);
    else registry.handleSync(channel, () => answer());
  }
}

/** A namespace without the members that another registrar answers. */
export function rowsExcept<Rows extends NamespaceRows, Member extends keyof Rows & string>(
  rows: Rows,
  ...members: Member[]
): Omit<Rows, Member>;
export function rowsExcept(rows: NamespaceRows, ...members: string[]): NamespaceRows {
  return Object.fromEntries(Object.entries(rows).filter(([member]) => !members.includes(member)));
}
