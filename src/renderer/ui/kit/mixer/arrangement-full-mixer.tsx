/*
 * Draws the Full mixer switch of one saved arrangement, with a warning, a download bar or a note
 * beside it when the state asks for one. The outer component looks the arrangement up and passes
 * its stored reading down. The inner one joins that reading with two stores that live as long as
 * its mount, one for the Full mix on disk and one for the presses, and derives all that is shown
 * from them together. A press goes to the switch store, while the stored value comes back through
 * the reading.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { SongMix } from '../../../../shared/playback/song-on-air';
import type { FullMixerReading } from '../../../../shared/songs/mix/full-mixer';
import { useShellApi } from '../../window/shell-api';
import { createFullMix, percentOfShare } from '../../window/songs/full-mix';
import { createFullMixerSwitch, fullMixerSwitchLook } from '../../window/songs/full-mixer-switch';
import { Spell } from '../../window/spelling/spelling';
import { useSongArrangements } from '../arrangements/use-song-arrangements';
import { FullMixDownloadProgress, FullMixerSwitch } from './full-mixer-switch';

export interface ArrangementFullMixerProps {
  readonly arrangementId: string;
  /** The download that holds its song. */
  readonly packageFileId: string;
  /** The mix that the song on air sounds, where its next Play would open the other one. */
  readonly heardUntilPlay?: SongMix | null;
}

/** A saved arrangement's own switch, which is stored as it is pressed. A song with one mix has none. */
export function ArrangementFullMixer({ heardUntilPlay = null, ...ids }: ArrangementFullMixerProps) {
  const { arrangementId, packageFileId } = ids;
  const song = useSongArrangements(packageFileId);
  const arrangement = song?.arrangements.find(({ id }) => id === arrangementId);
  // Also covers a song or an arrangement that isn't found, so StoredSwitch can count on a reading.
  if (!song?.offersFullMixer || !arrangement) return null;
  const { fullMixer: on, fullMixerWithoutFullMix: onWithoutFullMix } = arrangement;
  // Either id changing remounts StoredSwitch. Its stores are made once from the ids, so without
  // this key they would go on serving the arrangement before.
  const key = `${arrangementId} ${packageFileId}`;
  return <StoredSwitch key={key} {...ids} reading={{ on, onWithoutFullMix }} heardUntilPlay={heardUntilPlay} />;
}

function StoredSwitch({
  arrangementId,
  packageFileId,
  reading,
  heardUntilPlay,
}: Required<ArrangementFullMixerProps> & { readonly reading: FullMixerReading }) {
  const api = useShellApi();
  const [fullMix] = useState(() => createFullMix(api, packageFileId));
  // Shares the Full mix store made above, so the switch and the download bar go by the same state.
  const [mixerSwitch] = useState(() => createFullMixerSwitch(api, arrangementId, fullMix));
  // What follow() returns is handed to React as the effect's cleanup, so the arrow must keep
  // returning it.
  useEffect(() => fullMix.follow(), [fullMix]);
  // Runs on mount and again whenever the stored value changes, which keeps the switch store in
  // step with what was saved.
  useEffect(() => mixerSwitch.stored(reading.on), [mixerSwitch, reading.on]);
  const onDisk = useStore(fullMix.state);
  const presses = useStore(mixerSwitch.state);
  // The presses are spread first, so the fields named after them win where a name is the same.
  const { isOn, playsSimple, note } = fullMixerSwitchLook({ ...presses, reading, heardUntilPlay, fullMix: onDisk });
  return (
    <div>
      <FullMixerSwitch
        isOn={isOn}
        missing={playsSimple ? { refusal: onDisk.refusal, onDownload: fullMix.download } : null}
        onToggle={(next) => void mixerSwitch.press(next)}
      />
      {onDisk.mix.kind === 'downloading' && <FullMixDownloadProgress percent={percentOfShare(onDisk.mix.progress)} />}
      {note && (
        <p className={`qx-detail ${note.isWarning ? 'qx-note qx-tone-warning' : ''}`.trimEnd()} role="status">
          <Spell>{note.text}</Spell>
        </p>
      )}
    </div>
  );
}
