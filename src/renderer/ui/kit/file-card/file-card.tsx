/*
 * Draws a file as a card and supplies the parts that go into or beside it. FileCard lays out what
 * it is handed and decides nothing about the file: buttons, notes and status come from its caller,
 * who may build them with FileActions, FileUpdateBanner or FileStatusRow. Those keep no state
 * either; each press goes straight to a callback. Fixed words and button labels go through the
 * speller, while a card's title, reason and badges are drawn as they come.
 */
import type { MouseEvent, ReactNode } from 'react';
import { useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { Icon } from '../controls/icon';
import { type DownloadState, DownloadStatus } from '../rows/download-status';
import { type Badge, FileBadgeRow } from './file-badges';

export interface FileCardProps {
  readonly fileId: string;
  readonly title: string;
  readonly extension?: string | null | undefined;
  readonly badges?: readonly Badge[];
  /** Why the file can't be used. */
  readonly reason?: string | null | undefined;
  /** Progress, a failure: what stands under its facts. */
  readonly notes?: ReactNode;
  /** What it looks like, or its preview. */
  readonly poster?: ReactNode;
  readonly downloadStatus?: DownloadState | null;
  /**
   * Stands at the end of the info row, so it is drawn only while infoRow is true.
   */
  readonly actions?: ReactNode;
  /** A stock item that shows its picture needs no words. */
  readonly infoRow?: boolean;
  readonly className?: string;
  /**
   * It sits on the whole card, so a press on a button inside bubbles up to it as well unless
   * something stops it on the way. The event is passed on so that the caller can tell where the
   * press was.
   */
  readonly onClick?: (event: MouseEvent) => void;
  readonly children?: ReactNode;
}

/** One file, on every screen: its picture, its words, what can be done with it. Whoever draws it decides what that is. */
export function FileCard({
  fileId,
  title,
  extension,
  badges = [],
  reason,
  notes,
  poster,
  downloadStatus = null,
  actions,
  infoRow = true,
  className = '',
  onClick,
  children,
}: FileCardProps) {
  // With infoRow false the reason, notes, badges, download status and actions go together with the
  // title; only the poster and the children stay. Anything that must be seen on a card without
  // words belongs in one of those two.
  return (
    <article className={`qx-card ${className}`.trimEnd()} data-file-id={fileId} {...(onClick && { onClick })}>
      {poster}
      {infoRow && (
        <div className="qx-file-info">
          <FileTypeIcon extension={extension} />
          <span className="qx-row-words">
            <div className="qx-line">{title}</div>
            {reason && <div className="qx-detail qx-note qx-tone-warning">{reason}</div>}
            <FileBadgeRow badges={badges} />
            {notes}
          </span>
          <DownloadStatus status={downloadStatus} />
          {actions}
        </div>
      )}
      {children}
    </article>
  );
}

/**
 * Only a stock item with a picture loses its words: (true, true) gives false, while (true, false)
 * gives true, because without picture or title nothing would tell the item apart. Other files keep
 * their row either way.
 */
export const fileInfoRowShown = (isStock: boolean, showsPicture: boolean): boolean => !(isStock && showsPicture);

/**
 * The extension is shown in capitals, so "mp4" reads "MP4"; null, undefined and an empty string
 * draw no mark at all.
 */
function FileTypeIcon({ extension }: { readonly extension?: string | null | undefined }) {
  return extension ? <span className="qx-file-type">{extension.toUpperCase()}</span> : null;
}

/**
 * A button is there only if its handler is given, so a caller hides one by leaving the handler
 * out.
 */
export function FileActions({
  onAddToPlaylist,
  addToPlaylistVariant = 'labelled',
  onPlay,
  playLabel = 'Play',
  playIcon = 'play',
  children,
}: {
  readonly onAddToPlaylist?: (() => void) | undefined;
  /**
   * The icon form shows no words, so it carries them as its tooltip and its accessible name
   * instead.
   */
  readonly addToPlaylistVariant?: 'labelled' | 'icon';
  readonly onPlay?: (() => void) | undefined;
  /**
   * Spelled here, so the caller passes the plain words.
   */
  readonly playLabel?: string;
  readonly playIcon?: string;
  readonly children?: ReactNode;
}) {
  const spell = useSpell();
  // With nothing to offer, no empty box is left in the card. The return stands after useSpell
  // because React needs the same hooks in the same order on each render. An element among the
  // children counts as something even if it draws nothing itself.
  if (!onAddToPlaylist && !onPlay && !children) return null;
  return (
    <div className="qx-actions">
      {onAddToPlaylist &&
        (addToPlaylistVariant === 'icon' ? (
          <Button
            variant="icon"
            size="sm"
            className="qx-edge-end"
            data-cmd="playlist"
            title={spell('Add to playlist')}
            aria-label={spell('Add to playlist')}
            onClick={onAddToPlaylist}
          >
            <Icon name="list" />
          </Button>
        ) : (
          <Button variant="tinted" size="sm" data-cmd="playlist" onClick={onAddToPlaylist}>
            <Icon name="list" />
            <span>{spell('Add to Playlist')}</span>
          </Button>
        ))}
      {onPlay && (
        <Button variant="tinted" size="sm" pill data-cmd="watch" onClick={onPlay}>
          <Icon name={playIcon} />
          <span>{spell(playLabel)}</span>
        </Button>
      )}
      {children}
    </div>
  );
}

/**
 * Unlike the play button in FileActions, this one takes the full width, needs its handler, and
 * carries the command "play" where the other carries "watch".
 */
export function FilePlayRow({ onPlay, label = 'Play' }: { readonly onPlay: () => void; readonly label?: string }) {
  const spell = useSpell();
  return (
    <Button variant="primary" pill className="qx-w-100" data-cmd="play" onClick={onPlay}>
      <Icon name="play" />
      <span>{spell(label)}</span>
    </Button>
  );
}

/** The seller has replaced a file that is here. */
export function FileUpdateBanner({
  details,
  onDownloadReplacement,
}: {
  readonly details?: string | null | undefined;
  /**
   * The banner stays as it is after a press; it goes only when the caller stops drawing it.
   */
  readonly onDownloadReplacement: () => void;
}) {
  const spell = useSpell();
  return (
    <div className="qx-notice qx-offer qx-tone-warning" data-notice="seller">
      <Icon name="circle-arrow-up" />
      <div className="qx-row-words">
        <div>{spell('This file has been updated')}</div>
        {details && <div>{details}</div>}
        <span className="qx-actions">
          <Button variant="tinted" size="sm" data-cmd="download-update" onClick={onDownloadReplacement}>
            <Icon name="download" />
            <span>{spell('Download replacement')}</span>
          </Button>
        </span>
      </div>
    </div>
  );
}

/**
 * The green mark comes first, then the video label if it is asked for, then whatever the caller
 * adds, all in one row.
 */
export function DownloadedLabel({
  videoFormat = false,
  children,
}: {
  readonly videoFormat?: boolean;
  /** What else there is to say of it. */
  readonly children?: ReactNode;
}) {
  const spell = useSpell();
  return (
    <div className="qx-note-row">
      <span className="qx-detail qx-note qx-tone-success">
        <Icon name="check" />
        {spell('Downloaded')}
      </span>
      {videoFormat && <VideoFormatLabel />}
      {children}
    </div>
  );
}

/** The song is here only as its video. */
export function VideoFormatLabel() {
  const spell = useSpell();
  return (
    <span className="qx-detail qx-note qx-tone-warning">
      <Icon name="film" />
      {spell('Video format')}
    </span>
  );
}

export function FileStatusRow({ onDelete }: { readonly onDelete: () => void }) {
  // The button shows only a glyph, so these words serve both as its tooltip and as its accessible
  // name. Nothing is asked before onDelete runs; a confirmation is up to the caller.
  const name = useSpell()('Delete downloaded file');
  return (
    <div className="qx-file-status">
      <DownloadedLabel />
      <Button
        variant="icon"
        size="sm"
        className="qx-edge-end"
        title={name}
        aria-label={name}
        data-cmd="delete"
        onClick={onDelete}
      >
        <Icon name="trash" />
      </Button>
    </div>
  );
}
