/*
 * Draws a song's saved arrangements as rows of one choice, each with its background, when it was
 * last used and its length. It holds no state: the chosen id comes in from the caller, a pressed
 * one goes out through `onChoose`, and the row moves only when the caller passes the new id back.
 */
import type { ReactNode } from 'react';
import type { SongArrangementChoice } from '../../../../shared/ipc/songs';
import { durationWords } from '../../../../shared/words/duration-words';
import { lastUsedWords } from '../../../../shared/words/last-used-words';
import { useSpell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';
import { VariantChoices } from '../item/variant-choices';
import { DashedAddButton } from '../panel/panel';
import { ArrangementThumb } from './arrangement-thumb';

export interface SongArrangementChoicesProps {
  /**
   * Just the fields that a row draws, so a caller need not have whole arrangements at hand.
   */
  readonly arrangements: readonly Pick<
    SongArrangementChoice,
    'id' | 'name' | 'lastUsedAt' | 'durationSec' | 'background'
  >[];
  /**
   * Null where none is chosen.
   */
  readonly chosenId: string | null;
  /** Unix seconds. */
  readonly now: number;
  readonly onChoose: (arrangementId: string) => void;
  /**
   * Without it, the button below the rows is left out.
   */
  readonly onCreate?: (() => void) | undefined;
  /** What else can be done with an arrangement. */
  readonly rowMenu?: ((arrangementId: string) => ReactNode) | undefined;
}

/** The saved arrangements of a song, of which one is chosen. */
export function SongArrangementChoices({
  arrangements,
  chosenId,
  now,
  onChoose,
  onCreate,
  rowMenu,
}: SongArrangementChoicesProps) {
  const spell = useSpell();
  // A length of 0 leaves out the dot and the clock too, so such a row ends after its last use. A
  // row without a menu gets an undefined accessory.
  return (
    <>
      <VariantChoices
        label={spell('Arrangement')}
        chosenId={chosenId}
        onChoose={onChoose}
        choices={arrangements.map(({ id, name, lastUsedAt, durationSec, background }) => ({
          id,
          title: name,
          leading: <ArrangementThumb background={background} />,
          trailing: (
            <>
              {spell(lastUsedAt === null ? 'Never used' : lastUsedWords(lastUsedAt, now))}
              {durationSec > 0 && (
                <>
                  {' · '}
                  <Icon name="clock" /> {durationWords(durationSec)}
                </>
              )}
            </>
          ),
          accessory: rowMenu?.(id),
        }))}
      />
      {onCreate && <DashedAddButton title="Create arrangement" onClick={onCreate} />}
    </>
  );
}
