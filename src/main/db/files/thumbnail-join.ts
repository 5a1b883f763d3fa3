import { itemRowid } from '../item-match';

/** The picture of the item that a `file` belongs to, in the store's words and as it is cached on this computer. */
export const THUMBNAIL_URL = 'ifnull(access.thumbnail_url, item.thumbnail_url)';
export const THUMBNAIL_PATH = 'thumbnail.local_path';
export const THUMBNAIL_JOIN = `
  LEFT JOIN access ON access.rowid = ${itemRowid('access', 'file')}
  LEFT JOIN items_cache AS item ON item.rowid = ${itemRowid('items_cache', 'file')}
  LEFT JOIN image_cache AS thumbnail ON thumbnail.remote_url = ${THUMBNAIL_URL} AND thumbnail.status = 'cached'`;
