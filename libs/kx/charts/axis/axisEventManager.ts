/*
 * Turns clicks on group labels into drill events and describes a dragged label to the drop target.
 * Clicks, the Enter key and UI tests all go through `processDrillEvent`, so the same labels can be
 * drilled into in each case.
 */
import type { EventCallback, Peer } from '../../plx/component/contract.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import type { Axis } from './axis.ts';
import { AxisObjPeer } from './axisObjPeer.ts';

/** Lets the user drill into groups by clicking their labels, and drag the labels. */
export class AxisEventManager extends EventManager<Axis> {
  constructor(axis: Axis, callback: EventCallback) {
    super(axis.getCtx(), callback, axis);
  }

  /** Returns whether the label could be drilled into. */
  processDrillEvent(peer: Peer | undefined): boolean {
    if (!(peer instanceof AxisObjPeer) || !peer.isDrillable()) return false;
    const group = peer.getGroup();
    // Passes the axis as the source, because `Axis.processEvent` drops events from any other
    // source. The group serves as the ID too, and there is no series.
    this.FireEvent(EventFactory.newChartDrillEvent(group, undefined, group, 'group'), this.getComponent());
    return true;
  }

  protected override OnClick(event: ToolkitMouseEvent): void {
    super.OnClick(event);
    // Stops the event only if it caused drilling, so other clicks still reach the elements further
    // out.
    if (this.processDrillEvent(this.GetLogicalObject(event.target))) event.stopPropagation();
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  override GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    // A label without a group has no source type.
    return this.#getDragged()?.getGroup() === undefined ? undefined : 'groups';
  }

  override GetDragDataContexts(isCleaned = false): unknown {
    const dragged = this.#getDragged();
    if (!dragged) return [];
    const context = { id: dragged.getId(), group: dragged.getGroup(), label: dragged.getLabel().getTextString() };
    return [isCleaned ? ToolkitUtils.cleanDragDataContext(context) : context];
  }

  #getDragged(): AxisObjPeer | undefined {
    // The drag object can be something other than a label, or missing if nothing is being dragged.
    const dragged = this.DragSource?.getDragObject();
    return dragged instanceof AxisObjPeer ? dragged : undefined;
  }
}
