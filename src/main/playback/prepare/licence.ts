import type { SlideDocument } from '../../../shared/slides/document';
import { playsAudioFile } from '../../../shared/slides/legacy/project';
import { CCLI_PLUGIN_ID } from '../../../shared/tenant/plugins';
import { isObject, nonEmptyString } from '../../../shared/values/json';
import type { FileFacts } from './files';

/** The church's licence to show songs, as the output shows its number over them. */
export interface LicenceGate {
  /** Null without the feature or a number; read anew each time, since the operator may just have typed it. */
  line(): string | null;
  /** The line over an item that is played on its own. */
  ccliOverlayTextFor(item: { readonly fileId: string }): string | null;
}

export interface LicenceGatePorts {
  /** The brand's features. */
  readonly plugins: readonly string[];
  readonly licenceNumber: () => string;
  readonly fileOf: (fileId: string) => LicensedFile | null;
}

export type LicensedFile = Pick<FileFacts, 'localPath' | 'productId' | 'accessType'>;

export function createLicenceGate({ plugins, licenceNumber, fileOf }: LicenceGatePorts): LicenceGate {
  function line(): string | null {
    const number = plugins.includes(CCLI_PLUGIN_ID) ? licenceNumber().trim() : '';
    return number === '' ? null : `CCLI # ${number}`;
  }
  return {
    line,
    ccliOverlayTextFor({ fileId }) {
      const file = fileOf(fileId);
      return file && fileRowQualifiesForCcli(file) ? line() : null;
    },
  };
}

/** Licensed is what the store sold. Stock and the operator's own files aren't, whatever keys they carry. */
function fileRowQualifiesForCcli({ localPath, productId, accessType }: LicensedFile): boolean {
  return Boolean(localPath && productId) && accessType !== 'stock' && accessType !== 'user_media';
}

/** A licensed picture counts also behind a track that isn't licensed. */
export function slideQualifiesForCcli(
  doc: SlideDocument,
  file: LicensedFile,
  fileOf: LicenceGatePorts['fileOf'],
): boolean {
  if (fileRowQualifiesForCcli(file)) return true;
  const { visual } = doc;
  if (!playsAudioFile(doc) || !isObject(visual) || (visual.kind !== 'image' && visual.kind !== 'video')) return false;
  const picture = nonEmptyString(visual.file_id) ? fileOf(visual.file_id) : null;
  return picture !== null && fileRowQualifiesForCcli(picture);
}
