import { isObject, type JsonRecord, textOrNull } from '../../../shared/values/json';

/** A playlist of the account, or one that the brand includes, which has no id. */
export interface CloudPlaylist {
  readonly id?: string;
  readonly name?: unknown;
  readonly data: Readonly<JsonRecord>;
  readonly updated_at?: unknown;
}

/**
 * The playlist in the service's answer. An answer without one fails: taken for an empty playlist, it would empty the copy
 * on this computer.
 */
export function cloudPlaylistFromAnswer(answer: unknown, askedId: string): CloudPlaylist & { readonly id: string } {
  if (!isObject(answer) || !isObject(answer.playlist)) throw new Error('The answer carried no playlist');
  const { playlist } = answer;
  if (!isObject(playlist.data)) throw new Error('The cloud playlist answer carried no playlist data');
  return { ...playlist, data: playlist.data, id: textOrNull(playlist.id) ?? askedId };
}
