import { Runtime } from 'vkcore';
import { showConfirm } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/saving.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import type { ScreenVisit } from '../screenVisit.ts';

/** Has the phone's own back button do what the one of the screen does, as long as the visit lasts. */
export function guardWayBack(visit: ScreenVisit, back: () => void): void {
  const front = Runtime.current.get(FrontLayer);
  front.leave = back;
  visit.own(() => {
    if (front.leave === back) front.leave = undefined;
  });
}

/** Asks whether what the user has entered may go. The question goes with the screen, should a save end it meanwhile. */
export function askToDiscard({ ended }: ScreenVisit, discard: () => void): void {
  showConfirm({
    title: say('unsaved.TITLE'),
    message: say('unsaved.MESSAGE'),
    items: [
      { id: 'keep', label: say('unsaved.KEEP') },
      { id: 'discard', label: say('unsaved.DISCARD') },
    ],
    callback: (answer) => {
      if (answer?.id === 'discard' && !ended.aborted) discard();
    },
    until: ended,
  });
}
