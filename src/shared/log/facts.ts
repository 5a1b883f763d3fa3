// What the lines of the field log carry. A time is ISO 8601 or a number; a key names the unit of a length or a size.

/** What JSON gives back as it was. */
export type FieldValue =
  string | number | boolean | null | undefined | readonly FieldValue[] | { readonly [key: string]: FieldValue };

/** Facts that differ from one line to the next, or that only older versions write. */
export type FieldFacts = { readonly [key: string]: FieldValue } & { readonly [Key in PathKey]?: BlankedPath };

/** The name says it all: `{}`. */
export type NoFacts = { readonly [key: string]: never };

/** Keys that would name a place. What the customer calls their files and folders is never told: a file's id is. */
export type PathKey = 'path' | 'localPath' | 'filePath' | 'filename' | 'url' | 'mediaUrl' | 'src';

/** What stands in the log for a place on the customer's disk. */
export const BLANKED_PATH = '<path>';
export type BlankedPath = typeof BLANKED_PATH;

/** What a window's console says, or a failure that nobody has handled. */
export type ConsoleLine = { msg: string; stack?: string };

/** A screen that failed, with the parts above it. */
export type BoundaryCatch = { message: string; componentStack: string };

export type WipeStepFailure = { step: string; reason: 'sign-out' | 'account-switch'; message: string };
