/** How a setting is stored. The key is on customers' disks, and never changes. */
export interface StoredField<Value> {
  readonly key: string;
  /** Makes anything that may be stored fit; absent is `undefined`. */
  readonly read: (stored: unknown) => Value;
  /** What is stored for a value; the value itself when absent. */
  readonly write?: (value: Value) => unknown;
  /** Words stay in their field when they can't be stored, and go with the next edit. */
  readonly isTyped?: true;
}

export type StoredFields<Settings> = { readonly [Name in keyof Settings]: StoredField<Settings[Name]> };
