import { runningOrder } from '../../../../../shared/playlists/editor/running-order';
import { useShellStore } from '../../../window/shell-store';
import { usePlaylists } from '../editor';
import { sidePanels } from '../side-panels';

/** Whatever was opened beside the running order; anew for each slide, so that no panel carries anything over. */
export function SidePanel() {
  const isOpen = useShellStore((state) => state.offcanvasOpen);
  const picker = usePlaylists((state) => state.picker);
  const selection = usePlaylists((state) => state.selection);
  const isSlideshow = usePlaylists(
    ({ slides }) => runningOrder(slides).row(selection?.id ?? '')?.slide_type === 'group',
  );
  if (!isOpen) return null;
  if (picker) return sidePanels.picker && <sidePanels.picker key={pickerKey(picker)} request={picker} />;
  if (!selection) return null;
  if (selection.kind === 'final') return sidePanels.final && <sidePanels.final />;
  const Panel =
    selection.kind === 'transition' ? sidePanels.transition : isSlideshow ? sidePanels.slideshow : sidePanels.slide;
  return Panel && <Panel key={`${selection.kind} ${selection.id}`} slideId={selection.id} />;
}

const keys = new WeakMap<object, number>();
let opened = 0;

/** Each request is a new picker, also when it asks for the same. */
function pickerKey(picker: object): number {
  const known = keys.get(picker);
  if (known !== undefined) return known;
  opened += 1;
  keys.set(picker, opened);
  return opened;
}
