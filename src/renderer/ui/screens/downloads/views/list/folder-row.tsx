/*
 * Draws the rows that lead into a folder instead of opening an item. Stock folders, service music
 * and the operator's own media all end in one button, which passes its folder to `enterFolder`;
 * they differ in picture, line and the stock mark.
 */
import { memo, type ReactNode } from 'react';
import { MY_MEDIA_TITLE } from '../../../../../../shared/customer-copy/files';
import { FEATURE_NAME } from '../../../../../../shared/service-music/selection';
import { Icon } from '../../../../kit/controls/icon';
import { AccessMark } from '../../../../kit/rows/access-mark';
import { Spell } from '../../../../window/spelling/spelling';
import { MY_MEDIA, SERVICE_MUSIC } from '../../facts/list-rows';
import { useDownloads } from '../../state/context';
import { useServiceMusicLine } from './service-music';

/**
 * `folder` is the identifier that is entered, and `title` and `line` are only shown. All three are
 * strings, so the memo on the stock row can compare them by value and skip a render when none has
 * changed.
 */
interface Folder {
  readonly folder: string;
  readonly title: string;
  readonly line: string;
}

/** Part of the stock library. */
export const FolderRow = memo(({ folder, title, line }: Folder) => (
  <OpenFolder folder={folder} title={title} line={`Stock Media · ${line}`} picture={<Icon name="folder" />} isStock />
));

/**
 * The hook is called while the props are put together, so it belongs to this component: a new line
 * renders this row and reaches the memoized one as a plain string.
 */
export const ServiceMusicRow = () => (
  <FolderRow folder={SERVICE_MUSIC} title={FEATURE_NAME} line={useServiceMusicLine()} />
);

/** The operator's own files, as far as the application holds them. */
export const MediaFolderRow = ({ line }: Pick<Folder, 'line'>) => (
  <OpenFolder
    folder={MY_MEDIA}
    title={MY_MEDIA_TITLE}
    line={line}
    picture={
      <span className="qx-folder-user">
        <Icon name="folder" />
        <Icon name="user" />
      </span>
    }
  />
);

/**
 * The stock mark has to be asked for: without `isStock` the row ends in the chevron alone, as the
 * operator's own folder does.
 */
function OpenFolder({
  folder,
  title,
  line,
  picture,
  isStock = false,
}: Folder & { readonly picture: ReactNode; readonly isStock?: boolean }) {
  const { enterFolder } = useDownloads();
  return (
    <button type="button" className="shared-slide-row qx-item-row" data-part="row" onClick={() => enterFolder(folder)}>
      <span className="qx-item-thumb">{picture}</span>
      <span className="qx-row-words">
        <div className="qx-line">
          <Spell>{title}</Spell>
        </div>
        <div className="qx-line">
          <Spell>{line}</Spell>
        </div>
      </span>
      <span className="qx-item-marks">
        {isStock && <AccessMark arm="stock" />}
        <Icon name="chevron-right" />
      </span>
    </button>
  );
}
