/*
 * Lets the user choose what happens once the last slide is over. The choice is read from the open
 * playlist and a click hands the new one to the playlists store; the panel keeps no copy, so the
 * marked card follows the playlist.
 */
import { FINAL_ACTION_COPY } from '../../../../shared/customer-copy/running-order';
import { RadioCard, RadioCardList } from '../../kit/controls/choices/radio-cards';
import { PanelHead, PanelSection } from '../../kit/panel/panel';
import { SidePanel } from '../../kit/panel/side-panel';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { usePlaylists, usePlaylistsStore } from '../playlists/editor';

/**
 * The cards appear in this order. Being constant, each action keeps its exact type, which lets it
 * look up its words in the shared copy and be passed to the store.
 */
const ACTIONS = [
  { action: 'pause', icon: 'hand' },
  { action: 'exit', icon: 'right-from-bracket' },
  { action: 'loop', icon: 'repeat' },
] as const;

/** The panel beside the running order: what happens after the last slide. */
export function FinalStepPanel() {
  const spell = useSpell();
  const { closePanel, setFinalAction } = usePlaylistsStore();
  // With no playlist open, or none of the three chosen yet, the pause card is marked.
  const chosen = usePlaylists(({ playlist }) => playlist?.final_action ?? 'pause');
  return (
    <SidePanel label="End of playlist settings">
      <PanelHead title={<Spell>Final step</Spell>} onClose={closePanel} />
      <div className="qx-panel-body qx-scroll">
        <div className="qx-row-words">
          <div>
            <Spell>End of playlist</Spell>
          </div>
          <div>
            <Spell>What happens after the last slide</Spell>
          </div>
        </div>
        <PanelSection title="When the playlist ends">
          <RadioCardList ariaLabel={spell('Final action')}>
            {ACTIONS.map(({ action, icon }) => (
              <RadioCard
                key={action}
                icon={icon}
                title={FINAL_ACTION_COPY[action].label}
                description={FINAL_ACTION_COPY[action].description}
                active={action === chosen}
                onClick={() => void setFinalAction(action)}
              />
            ))}
          </RadioCardList>
        </PanelSection>
      </div>
    </SidePanel>
  );
}
