/**
 * A row declares one channel between the main process and the windows, with the types that it carries.
 * The types serve the compiler alone: at run time a row is its kind, its channel and, for a push, its target.
 */
export type CallRow = InvokeRow | SendRow | SendSyncRow;

export type WindowRole = 'controller' | 'output';
export type PushTarget = WindowRole | 'both';

declare const carries: unique symbol;

/** A window asks and waits for one answer. */
export interface InvokeRow<Channel extends string = string, Args extends readonly unknown[] = never, Result = unknown> {
  readonly kind: 'invoke';
  readonly channel: Channel;
  readonly [carries]?: (...args: Args) => Result;
}

/** A window tells, and nothing comes back. */
export interface SendRow<Channel extends string = string, Args extends readonly unknown[] = never> {
  readonly kind: 'send';
  readonly channel: Channel;
  readonly [carries]?: (...args: Args) => void;
}

/** A window's page stands still until the main process has answered. */
export interface SendSyncRow<Channel extends string = string, Result = unknown> {
  readonly kind: 'sendSync';
  readonly channel: Channel;
  readonly [carries]?: () => Result;
}

/** The main process tells one window or both. */
export interface PushRow<Channel extends string = string, Target extends PushTarget = PushTarget, Payload = never> {
  readonly kind: 'push';
  readonly channel: Channel;
  readonly to: Target;
  readonly [carries]?: (payload: Payload) => void;
}

/** A payload without a fact of its own: the channel is the fact. */
export type EmptyPayload = Readonly<Record<string, never>>;

/** Call rows by member, and members by namespace: `playlists.getAll` reaches `pl:get-all`. */
export type NamespaceRows = Readonly<Record<string, CallRow>>;
export type Namespaces = Readonly<Record<string, NamespaceRows>>;

export function invoke<Args extends readonly unknown[] = [], Result = void>() {
  return <Channel extends string>(channel: Channel): InvokeRow<Channel, Args, Result> => ({ kind: 'invoke', channel });
}

export function send<Args extends readonly unknown[] = []>() {
  return <Channel extends string>(channel: Channel): SendRow<Channel, Args> => ({ kind: 'send', channel });
}

export function sendSync<Result>() {
  return <Channel extends string>(channel: Channel): SendSyncRow<Channel, Result> => ({ kind: 'sendSync', channel });
}

/** Without a payload type the channel alone is the fact. */
export function push<Payload = void>() {
  return <Channel extends string, Target extends PushTarget>(
    channel: Channel,
    to: Target,
  ): PushRow<Channel, Target, Payload> => ({ kind: 'push', channel, to });
}

/** Takes a table of pushes by channel; the compiler refuses an entry whose key isn't its row's channel. */
export function pushTable<Table extends { readonly [Channel in keyof Table]: PushRow<Channel & string> }>(
  table: Table,
): Readonly<Table> {
  return table;
}

export type ArgsOf<Row extends CallRow> = Row extends { readonly [carries]?: (...args: infer Args) => unknown }
  ? Args
  : never;

export type ResultOf<Row extends CallRow> = Row extends { readonly [carries]?: (...args: never) => infer Result }
  ? Result
  : never;

export type PayloadOf<Row extends PushRow> = Row extends { readonly [carries]?: (payload: infer Payload) => void }
  ? Payload
  : never;

/** The member that a bridge makes from a row. */
export type MethodOf<Row extends CallRow> = Row extends InvokeRow
  ? (...args: ArgsOf<Row>) => Promise<ResultOf<Row>>
  : Row extends SendRow
    ? (...args: ArgsOf<Row>) => void
    : () => ResultOf<Row>;

/** What a window's global is made of: a row becomes a method, and a group a nested object. */
export interface Surface {
  readonly [member: string]: CallRow | Surface;
}

export type SurfaceOf<Tree extends Surface> = {
  readonly [Member in keyof Tree]: Tree[Member] extends CallRow
    ? MethodOf<Tree[Member]>
    : Tree[Member] extends Surface
      ? SurfaceOf<Tree[Member]>
      : never;
};

export function isCallRow(entry: CallRow | Surface): entry is CallRow {
  return typeof entry.kind === 'string';
}

export type RowsOf<Table extends Namespaces> = {
  [Namespace in keyof Table]: Table[Namespace][keyof Table[Namespace]];
}[keyof Table];

/** Call rows by channel. */
export type ChannelTable<Rows extends CallRow> = {
  readonly [Row in Rows as Row['channel']]: { readonly args: ArgsOf<Row>; readonly result: ResultOf<Row> };
};
