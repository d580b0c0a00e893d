import { Runtime } from 'vkcore';
import { showConfirm } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/saving.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import type { ScreenVisit } from '../screenVisit.ts';

/** Makes the phone's back button do the same as the screen's own one, until the visit ends. */
export function overrideBackButton(visit: ScreenVisit, back: () => void): void {
  const frontLayer = Runtime.current.get(FrontLayer);
  frontLayer.leave = back;
  visit.onEnd(() => {
    if (frontLayer.leave === back) frontLayer.leave = undefined;
  });
}

/**
 * Asks whether to discard unsaved input. If a save ends the visit in the meantime, the question closes together with
 * the screen. `title` describes the input if it isn't on the visible screen. `isChosen` is false if the user has closed
 * the question without an answer.
 */
export function askToDiscard(
  { ended }: Pick<ScreenVisit, 'ended'>,
  discard: () => void,
  keep?: (isChosen: boolean) => void,
  title?: string,
): void {
  showConfirm({
    title: say('unsaved.TITLE'),
    message: title ? say('unsaved.MESSAGE_OF', title) : say('unsaved.MESSAGE'),
    items: [
      { id: 'keep', label: say('unsaved.KEEP') },
      { id: 'discard', label: say('unsaved.DISCARD') },
    ],
    callback: (answer) => {
      if (ended.aborted) return;
      if (answer?.id === 'discard') discard();
      else keep?.(answer !== null);
    },
    until: ended,
  });
}
