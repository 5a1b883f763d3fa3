import { type DragEvent, type ReactNode, useState } from 'react';
import { counted } from '../../../../shared/words/counted';
import { Spell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';
import './drop-zone.css';

export interface DropZoneProps {
  /** What files become here: "file", "slide". */
  readonly noun: string;
  readonly text: string;
  readonly busyTitle: string;
  /** Takes the files; no others can be dropped meanwhile. */
  readonly onDrop: (files: readonly File[]) => Promise<void>;
  readonly children: ReactNode;
}

/** A part of a panel that takes files from the computer's desktop, and says so while they are held over it. */
export function DropZone({ noun, text, busyTitle, onDrop, children }: DropZoneProps) {
  const [over, setOver] = useState<number | null>(null);
  const [isBusy, setIsBusy] = useState(false);

  /** Also of what has only just come: a quick hand lets go before it is held over anything. */
  function hover(event: DragEvent): void {
    if (!hasFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    event.dataTransfer.dropEffect = 'copy';
    setOver(fileCount(event.dataTransfer));
  }

  function leave({ currentTarget, relatedTarget }: DragEvent): void {
    if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(null);
  }

  async function drop(event: DragEvent): Promise<void> {
    if (!hasFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    setOver(null);
    const files = [...event.dataTransfer.files];
    if (isBusy || files.length === 0) return;
    setIsBusy(true);
    await onDrop(files).finally(() => setIsBusy(false));
  }

  const title = over ? `Add ${counted(over, noun)}` : `Add ${noun}s`;
  return (
    // Who can't drop anything has a button in it that chooses files.
    <div
      role="group"
      className="qx-drop-zone"
      onDragEnter={hover}
      onDragOver={hover}
      onDragLeave={leave}
      onDrop={(event) => void drop(event)}
    >
      {children}
      {(isBusy || over !== null) && (
        <div className="qx-drop-over" aria-hidden="true">
          {isBusy ? <span className="qx-spinner" /> : <Icon name="arrow-down" />}
          <strong>
            <Spell>{isBusy ? busyTitle : title}</Spell>
          </strong>
          <Spell>{isBusy ? 'Checking and importing what you dropped.' : text}</Spell>
        </div>
      )}
    </div>
  );
}

const hasFiles = ({ dataTransfer }: DragEvent): boolean => dataTransfer.types.includes('Files');

/** While they are held, only that they are files can be read. */
const fileCount = ({ items, files }: DataTransfer): number =>
  [...items].filter(({ kind }) => kind === 'file').length || files.length;
