/*
 * Draws the setup page from the audio setup store, joined with what the window knows about
 * playback. Both go into one `Setup` object that the steps, the computer-wide settings and the
 * summary take. Until the store has a device, only `head` shows. For the default device the steps
 * and the summary stay away, because no rig is kept for it. Changes go back through the store in
 * that object, and come down again as new state.
 */
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { counted } from '../../../../../../shared/words/counted';
import { Icon } from '../../../../kit/controls/icon';
import { stageFacts } from '../../../../window/playback/stage-facts';
import { useShellStore } from '../../../../window/shell-store';
import { Spell } from '../../../../window/spelling/spelling';
import '../../views/page/page.css';
import { AUDIO_SETUP_COPY } from '../facts/copy';
import type { AudioSetupStore } from '../state/audio-setup-store';
import { hasRig } from '../state/rigs';
import './audio-setup.css';
import { ComputerSettings } from './computer-settings';
import type { Setup } from './setup';
import { ClickStep } from './steps/click-step';
import { DeskStep } from './steps/desk-step';
import { PluggedStep } from './steps/plugged-step';
import { VocalsStep } from './steps/vocals-step';
import { WhatGoesWhere } from './what-goes-where';

/**
 * Where the church says how this computer is plugged in, a step after the other, with what comes of it beside them. It is a
 * page of the settings, and opens over the presenter.
 */
export function AudioSetupPanel({ store, head }: { readonly store: AudioSetupStore; readonly head?: ReactNode }) {
  // `device` is taken out because it may be null in the state; the rest (`rig`, `map`, `sound`) is
  // passed on as it is.
  const { device, ...state } = useStore(store);
  const sessionOpen = useShellStore((shell) => shell.hasActivePlayback);
  const { songPlaying, outputsWaitForNextStart } = useStore(stageFacts);
  // The arrow has to return what `start` answers: React calls it on leaving, which closes the
  // page's own audio and stops following the device. `start` also sets the device to null first,
  // so a second visit waits for the stored settings to be read again.
  useEffect(() => store.start(), [store]);
  // Null as long as the device is, so a `Setup` can promise one. The two locks differ:
  // `sessionOpen` holds back buffering and the macOS speaker layout, `isHeld` the output choices,
  // and only while a song plays.
  const setup: Setup | null = device && { ...state, device, store, sessionOpen, isHeld: songPlaying };
  return (
    <div className="qx-audio-setup">
      <div className="qx-scroll qx-settings-scroll">
        <header>
          {head}
          {device && (hasRig(device) ? <DeviceLine name={device.name} outputs={device.outputs} /> : <UnknownDevice />)}
        </header>
        {setup && hasRig(setup.device) && <Steps setup={setup} />}
        {setup && <ComputerSettings setup={setup} />}
      </div>
      {setup && hasRig(setup.device) && <WhatGoesWhere setup={setup} outputsWait={outputsWaitForNextStart} />}
    </div>
  );
}

/**
 * The note on top explains why the output menus below are disabled. `DeskStep` decides for itself
 * whether it is drawn.
 */
function Steps({ setup }: { readonly setup: Setup }) {
  return (
    <>
      {setup.isHeld && (
        <p className="qx-note qx-tone-warning qx-held" role="status">
          <Icon name="pause" />
          <Spell>{AUDIO_SETUP_COPY.pauseToChangeOutputs}</Spell>
        </p>
      )}
      <PluggedStep setup={setup} />
      <ClickStep setup={setup} />
      <VocalsStep setup={setup} />
      <DeskStep setup={setup} />
    </>
  );
}

/** The device's name is the system's. */
const DeviceLine = ({ name, outputs }: { readonly name: string; readonly outputs: number }) => (
  <p>
    <Spell>Playing through</Spell> {name || <Spell>this device</Spell>},{' '}
    <Spell>{`${counted(outputs, 'output')}. These choices are kept for this device.`}</Spell>
  </p>
);

/**
 * Stands in for the device's name when `hasRig` is false; a rig change would be dropped for such a
 * device.
 */
const UnknownDevice = () => (
  <p>
    <Spell>{AUDIO_SETUP_COPY.unknownDevice}</Spell>
  </p>
);
