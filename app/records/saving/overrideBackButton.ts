import { Runtime } from 'vkcore';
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
