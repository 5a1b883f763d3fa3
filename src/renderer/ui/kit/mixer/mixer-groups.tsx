/*
 * Turns a song's groups into channel rows, and lets a group of several instruments open to a row
 * for each. Levels, mutes and solos come from the mix and go back through one callback as changes,
 * so only which groups are open is state of its own. Whether a row is dimmed is worked out from
 * the whole mix, since a solo elsewhere can silence it.
 */
import { type ReactNode, useState } from 'react';
import type { SongLiveChannel, SongMix } from '../../../../shared/playback/song-on-air';
import { type ArrangementMix, channelOf } from '../../../../shared/songs/mix/channels';
import { sumLevel } from '../../../../shared/songs/mix/levels';
import type { MixedSong } from '../../../../shared/songs/mix/mix-files';
import type { MixerGroup } from '../../../../shared/songs/mix/mixer/mixer-groups';
import { anyStemSoloed, groupSilenced, stemSilenced } from '../../../../shared/songs/mix/solos';
import { useSpell } from '../../window/spelling/spelling';
import { Icon } from '../controls/icon';
import { useRevealWhenOpen } from '../reveal';
import { ChannelRow } from './channel-row';

export interface MixerGroupsProps {
  readonly song: MixedSong;
  readonly mix: ArrangementMix;
  readonly groups: readonly MixerGroup[];
  /** The mix that plays. Only the Full mix has solos. */
  readonly on: SongMix;
  /** A group by its id, a stem by its file. */
  readonly onChannel: (kind: 'groups' | 'stems', id: string, change: SongLiveChannel) => void;
}

/** The groups of a song's mix: of the Simple mix, the vocals alone. One of several instruments opens to them. */
export function MixerGroups({ song, mix, groups, on, onChannel }: MixerGroupsProps) {
  // Ids of the open groups, none at first. An id can stay here after its group is down to one
  // instrument, which is why isOpen below also asks for the stems.
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set());
  // Once one group can open, each group gets a GroupName as its heading. If none can, the heading
  // stays undefined and ChannelRow writes the plain name.
  const hasStems = groups.some(({ stems }) => stems.length > 1);
  // Builds a new set each time, because React skips the render when the state is the same object.
  const toggle = (id: string) => setOpen((all) => (all.has(id) ? without(all, id) : new Set([...all, id])));

  // For the Simple mix a row is dimmed by the vocals' summed level alone, whatever the group's id.
  // For the Full mix groupSilenced decides for each group.
  return groups.map(({ id, name, stems }) => {
    const isOpen = stems.length > 1 && open.has(id);
    return (
      <Group key={id} isOpen={isOpen}>
        <ChannelRow
          name={name}
          channel={channelOf(mix.groups, id)}
          silenced={on === 'full' ? groupSilenced(mix, id, song) : sumLevel(mix, 'vocals', song) === 0}
          impliedSolo={anyStemSoloed(mix, id, song)}
          solos={on === 'full'}
          heading={
            hasStems ? (
              <GroupName name={name} isOpen={isOpen} onToggle={stems.length > 1 ? () => toggle(id) : null} />
            ) : undefined
          }
          onChange={(change) => onChannel('groups', id, change)}
        />
        {isOpen &&
          stems.map(({ file, label }) => (
            <ChannelRow
              key={file}
              isStem
              name={label}
              channel={channelOf(mix.stems, file)}
              silenced={stemSilenced(mix, { file, group: id }, song)}
              solos
              onChange={(change) => onChannel('stems', file, change)}
            />
          ))}
      </Group>
    );
  });
}

/**
 * A component of its own because it calls a hook: called straight in the map above, the number of
 * hooks would change with the number of groups.
 */
const Group = ({ isOpen, children }: { readonly isOpen: boolean; readonly children: ReactNode }) => (
  <div ref={useRevealWhenOpen(isOpen)}>{children}</div>
);

function GroupName({
  name,
  isOpen,
  onToggle,
}: {
  readonly name: string;
  readonly isOpen: boolean;
  /** Null for a group of one instrument. */
  readonly onToggle: (() => void) | null;
}) {
  const spell = useSpell();
  const title = <span className="qx-line">{name}</span>;
  // Nothing to open, so this is no button: a circle stands where the other groups have their
  // chevron.
  if (!onToggle) {
    return (
      <span className="qx-stems">
        <Icon name="circle" />
        {title}
      </span>
    );
  }
  // The aria-label replaces the button's text for a screen reader, so it repeats the name: a
  // closed group reads "Vocals, show stems".
  return (
    <button
      type="button"
      className="qx-stems"
      aria-expanded={isOpen}
      aria-label={`${name}, ${spell(isOpen ? 'hide stems' : 'show stems')}`}
      onClick={onToggle}
    >
      <Icon name={isOpen ? 'chevron-down' : 'chevron-right'} />
      {title}
    </button>
  );
}

/**
 * Copies instead of deleting, since the set it gets is React state.
 */
const without = (all: ReadonlySet<string>, id: string) => new Set([...all].filter((other) => other !== id));
