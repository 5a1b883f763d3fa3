import { type KeyboardEvent, useRef } from 'react';
import type { LegacyFileRow } from '../../../../../../shared/ipc/user-media';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { mediaName } from '../../facts/media/my-media';
import { useCopies, useMedia, useOpenMedia } from './media-context';

export interface MediaProps {
  readonly item: LegacyFileRow;
}

export const useIsNaming = ({ file_id }: LegacyFileRow): boolean => useMedia(({ namingId }) => namingId === file_id);

/** An own title in the place of its name. Enter or another press keeps what was typed, Escape leaves the name. */
export function TitleField({ item }: MediaProps) {
  const { media } = useOpenMedia();
  const isOver = useRef(false);

  async function end(typed: string | null): Promise<void> {
    if (isOver.current) return;
    isOver.current = true;
    if (typed === null) media.name(null);
    else isOver.current = await media.rename(item, typed);
  }

  function press(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key === 'Enter') void end(event.currentTarget.value);
    if (event.key !== 'Escape') return;
    // It would lead out of the picker.
    event.stopPropagation();
    void end(null);
  }

  return (
    <input
      ref={(field) => {
        if (field && field !== document.activeElement) field.select();
      }}
      className="form-control"
      aria-label={useSpell()('Rename')}
      defaultValue={mediaName(item)}
      onKeyDown={press}
      onBlur={({ currentTarget }) => void end(currentTarget.value)}
    />
  );
}

/** What can be done with an item beside choosing it. */
export function MediaActions({ item }: MediaProps) {
  const { media } = useOpenMedia();
  const spell = useSpell();
  if (useIsNaming(item)) {
    return (
      <IconButton
        icon="xmark"
        label="Cancel rename"
        tabIndex={-1}
        // The field keeps the focus, or its loss would save what was typed.
        onPointerDown={(event) => event.preventDefault()}
        onClick={() => media.name(null)}
      />
    );
  }
  return (
    <>
      <IconButton
        icon="pen"
        label="Rename"
        aria-label={`${spell('Rename')} ${mediaName(item)}`}
        onClick={() => media.name(item.file_id)}
      />
      <IconButton
        icon="trash"
        label="Remove file"
        aria-label={`${spell('Remove file')} ${mediaName(item)}`}
        onClick={() => void media.remove(item)}
      />
    </>
  );
}

export function FindFileButton({ item }: MediaProps) {
  const { media } = useOpenMedia();
  return (
    <Button variant="ghost" size="sm" pill onClick={() => void media.find(item)}>
      <Icon name="magnifying-glass" />
      <Spell>Find file</Spell>
    </Button>
  );
}

/** Whether an item is only where it came from, though copies are kept; "saving" while that changes. */
export function useUnsaved({ file_id, file_missing, saved_in_app }: LegacyFileRow): 'unsaved' | 'saving' | null {
  return useCopies(({ setting, savingIds }) => {
    if (file_missing || saved_in_app || !setting?.on) return null;
    return savingIds.includes(file_id) ? 'saving' : 'unsaved';
  });
}
