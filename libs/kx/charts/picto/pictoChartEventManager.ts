import type { Peer } from '../../plx/component/contract.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { ItemEventManager } from '../items/itemEventManager.ts';
import type { PictoChart } from './pictoChart.ts';

export class PictoChartEventManager extends ItemEventManager<PictoChart> {
  protected override GetItems(): readonly Peer[] {
    return this.getComponent()?.getItems() ?? [];
  }

  protected override GetHoverDelay(): number | string | undefined {
    return this.getComponent()?.getOptions().hoverBehaviorDelay;
  }

  /** If an item can be selected, a click selects it, and only a double click drills into it. */
  protected override Press(peer: Peer | undefined): void {
    if (!peer?.isSelectable?.()) this.processDrillEvent(peer);
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer?.isSelectable?.()) this.processDrillEvent(peer);
  }
}
