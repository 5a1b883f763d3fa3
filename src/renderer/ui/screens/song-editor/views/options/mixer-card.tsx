/*
 * Shows the mixer for the edit and looks after the full mix that its faders may need. A small
 * store follows whether the full mix is on disk, and mixerCard turns that, the song and the edit's
 * mix into what the card shows: faders, switch and summary. Fader moves go to the edit through
 * changeArrangement, while downloads go through the store. Without faders to show, their place is
 * taken by the download's progress or an offer to start it.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { SONG_PACKAGE_COPY } from '../../../../../../shared/customer-copy/songs';
import { channelOf } from '../../../../../../shared/songs/mix/channels';
import { mixOf, RECORDED_MIX } from '../../../../../../shared/songs/mix/mixer/heard-mix';
import { Channels, MasterRow } from '../../../../kit/mixer/channel-row';
import { FullMixDownloadProgress, FullMixerSwitch, FullMixOffer } from '../../../../kit/mixer/full-mixer-switch';
import { MixPresets } from '../../../../kit/mixer/mix-presets';
import { MixerGroups } from '../../../../kit/mixer/mixer-groups';
import { SongWaysBackRow } from '../../../../kit/panel/panel';
import { useShellApi } from '../../../../window/shell-api';
import { createFullMix, type FullMix, type FullMixOnDisk, percentOfShare } from '../../../../window/songs/full-mix';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { FADERS_COPY } from '../../copy';
import { mixerCard } from '../../facts/mixer-card';
import { waysBack } from '../../facts/ways-back';
import { useEdit, useEditor } from '../editor-context';
import { useNews } from '../use-news';
import { OptionCard } from './option-card';

/** The mixer that a play of the edit would use. */
export function MixerCard({
  isOpen,
  onOpen,
}: {
  /**
   * Held by the parent, because an open mixer also widens the columns and holds the choice of
   * preview width.
   */
  readonly isOpen: boolean;
  readonly onOpen: (isOpen: boolean) => void;
}) {
  const { opening, song, preview } = useEditor();
  const api = useShellApi();
  // Made once, by the initialiser, and kept for the life of the card: a new store on each render
  // would forget a running download. An opening that changes later isn't picked up here.
  const [fullMix] = useState(() => createFullMix(api, opening.packageFileId, opening.mixes.hasFull));
  // What follow() returns is the effect's cleanup, so the following ends when the card is
  // unmounted.
  useEffect(() => fullMix.follow(), [fullMix]);
  const onDisk = useStore(fullMix.state);
  useNews(onDisk.mix.kind === 'here', preview.prepareAgain);
  const mix = useEdit(({ arrangement }) => arrangement);
  const spell = useSpell();
  const opened = opening.content.arrangement;
  const facts = { song: opening.song, songDownloads: opening.songDownloads, fullMix: onDisk, mix, opened };
  const { faders, groups, fullMixer, isChanged, summary } = mixerCard(facts, spell);
  const { undo, reset } = waysBack(mixOf(mix), mixOf(opened), RECORDED_MIX);
  // Picks out the three parts of a mix, so presets, undo and reset leave the full mixer switch as
  // it is, even when take is given the whole opened arrangement.
  const take = ({ groups, stems, master }: typeof RECORDED_MIX) => song.changeArrangement({ groups, stems, master });

  // The switch is set at once, before the sound has arrived. A download starts only from
  // 'notHere', so one already running isn't started twice, and switching off doesn't stop it.
  function turn(isOn: boolean): void {
    song.changeArrangement({ fullMixer: isOn });
    if (isOn && onDisk.mix.kind === 'notHere') fullMix.download();
  }

  // A change to one channel rebuilds its whole kind: the other channels are spread in first, then
  // the channel's present values, then the change. Leaving out either spread would lose the other
  // channels or the rest of this one. The master level stays in reach even while the faders are
  // missing.
  return (
    <OptionCard
      icon="sliders"
      title="Mixer"
      subtitle={summary.join(' · ')}
      isChanged={isChanged}
      opening={{ isOpen, onChange: onOpen }}
    >
      {faders === 'full' && <MixPresets song={opening.song} mix={mix} onTake={take} />}
      <Channels>
        <MasterRow level={mix.master} onLevel={(master) => song.changeArrangement({ master })} />
        {groups && (
          <MixerGroups
            song={opening.song}
            mix={mix}
            groups={groups}
            on={faders}
            onChannel={(kind, id, change) =>
              song.changeArrangement({ [kind]: { ...mix[kind], [id]: { ...channelOf(mix[kind], id), ...change } } })
            }
          />
        )}
      </Channels>
      {!groups && <FullMixWait onDisk={onDisk} onDownload={fullMix.download} />}
      {fullMixer && (
        <FullMixerSwitch
          isOn={fullMixer.isOn}
          missing={fullMixer.isMissing ? { refusal: onDisk.refusal, onDownload: fullMix.download } : null}
          onToggle={turn}
        />
      )}
      <SongWaysBackRow
        undo={undo ? () => take(opened) : null}
        reset={reset ? { title: 'Reset mix', action: () => take(RECORDED_MIX) } : null}
      />
    </OptionCard>
  );
}

/** In the faders' place, while their sound isn't here. */
function FullMixWait({
  onDisk,
  onDownload,
}: {
  readonly onDisk: FullMixOnDisk;
  readonly onDownload: FullMix['download'];
}) {
  // Only a running download carries progress, and this check is what lets the types reach it.
  if (onDisk.mix.kind === 'downloading') {
    return (
      <>
        <FullMixDownloadProgress percent={percentOfShare(onDisk.mix.progress)} />
        <p className="qx-detail">
          <Spell>{FADERS_COPY.arriving}</Spell>
        </p>
      </>
    );
  }
  // Reached for each state but 'downloading'. After a refusal its own words replace the usual
  // detail, and the same offer serves to try again.
  return (
    <FullMixOffer
      icon="download"
      words={SONG_PACKAGE_COPY.fullMixMissing}
      detail={onDisk.refusal ?? FADERS_COPY.missing}
      onDownload={onDownload}
    />
  );
}
