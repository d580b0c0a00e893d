import type { DragOptions, DropOptions } from '../../component/contract.ts';
import { Point } from '../../geom/point.ts';
import type { BaseEvent } from '../baseEvent.ts';
import type { EventManager } from '../eventManager.ts';
import { type ToolkitDragEvent, ToolkitMouseEvent } from '../pointer/mouseEvent.ts';
import { DragSource } from './dragSource.ts';

type DragStep = 'dragstart' | 'drag' | 'dragend' | 'dragenter' | 'dragover' | 'dragleave' | 'drop';

const listOf = (types: string | readonly string[] = []) => (typeof types === 'string' ? [types] : types);

export const DROP_OFFSET_X_DATA_TYPE = 'text/_plxDropOffsetX';
export const DROP_OFFSET_Y_DATA_TYPE = 'text/_plxDropOffsetY';

/** Offset of the drag that began on this page. Browsers don't let scripts read the dragged data until the drop. */
let currentDropOffset: Point | undefined;

/** Stores the distance between the pointer and the corner of the dragged item. */
function writeDropOffset(transfer: DataTransfer, offset: Point | undefined): void {
  currentDropOffset = offset;
  if (!offset) return;
  transfer.setData(DROP_OFFSET_X_DATA_TYPE, `${offset.x}`);
  transfer.setData(DROP_OFFSET_Y_DATA_TYPE, `${offset.y}`);
}

export function readDropOffset(transfer: DataTransfer | null): Point {
  const read = (type: string) => Number.parseFloat(transfer?.getData(type) ?? '');
  const [x, y] = [read(DROP_OFFSET_X_DATA_TYPE), read(DROP_OFFSET_Y_DATA_TYPE)];
  return new Point(
    Number.isNaN(x) ? (currentDropOffset?.x ?? 0) : x,
    Number.isNaN(y) ? (currentDropOffset?.y ?? 0) : y,
  );
}

/** Lets users drag items out of a component, and drop others on it, as defined by its `dnd` options. */
export class ItemDrags {
  source: DragSource | undefined;
  #listeners: AbortController | undefined;

  constructor(private readonly manager: EventManager) {}

  /** Listens on the element around the drawing, because this is the element that the browser lets users drag. */
  listen(handlers: Readonly<Record<DragStep, (event: ToolkitDragEvent) => void>>): void {
    if (this.#listeners) return;
    this.source = new DragSource();
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    const context = this.manager.getCtx();
    for (const [type, handle] of Object.entries(handlers)) {
      const wrap = (native: Event) => {
        if (native instanceof DragEvent) handle(new ToolkitMouseEvent(native));
      };
      context.getContainer().addEventListener(type, wrap, { signal });
    }
    context.addDndEventManager(this.manager);
  }

  stopListening(): void {
    this.#listeners?.abort();
    this.#listeners = undefined;
    this.manager.getCtx().removeDndEventManager(this.manager);
  }

  /** Prepares a drag of the pressed item, unless a component inside this one has already done so for the same event. */
  press(event: BaseEvent): void {
    const { manager } = this;
    const peer = manager.GetLogicalObject(event.target);
    const isCandidate = !manager.GetEventInfo(event, 'dragSourceSet') && manager.IsDragCandidate(peer);
    this.source?.setDragCandidate(isCandidate ? peer : undefined);
    if (isCandidate && this.source) manager.SetEventInfo(event, 'dragSourceSet', true);
  }

  /** If no component of the drawing has anything to drag, the last one cancels the drag. */
  start(event: ToolkitDragEvent): void {
    const { manager } = this;
    this.source?.startDrag();
    const type = manager.GetDragSourceType(event);
    if (!type) {
      this.source?.setDragCandidate(undefined);
      const isAnotherDragged = manager.GetEventInfo(event, 'dragStarted');
      if (!isAnotherDragged && manager.getCtx().isLastDndEventManager(manager)) event.preventDefault();
      return;
    }
    manager.SetEventInfo(event, 'dragStarted', true);
    const native = event.getNativeEvent();
    const options = this.#optionsOf(type);
    options?.dragStart?.(native, { [type]: manager.GetDragDataContexts() });
    if (native.defaultPrevented || !native.dataTransfer) return;
    const text = JSON.stringify(manager.GetDragDataContexts(true));
    for (const dataType of listOf(options?.dataTypes)) native.dataTransfer.setData(dataType, text);
    writeDropOffset(native.dataTransfer, manager.GetDropOffset(event));
    manager.hideTooltip();
    this.source?.showDragImage(event);
  }

  /** Called while the user drags the item. */
  move(event: ToolkitDragEvent): void {
    const type = this.manager.GetDragSourceType(event);
    if (type) this.#optionsOf(type)?.drag?.(event.getNativeEvent());
  }

  /** The item still counts as dragged while the callback for the end of the drag runs. */
  end(event: ToolkitDragEvent): void {
    try {
      const type = this.manager.GetDragSourceType(event);
      if (type) this.#optionsOf(type)?.dragEnd?.(event.getNativeEvent());
    } finally {
      this.source?.setDragCandidate(undefined);
      currentDropOffset = undefined;
    }
  }

  /**
   * Returns whether the component accepts the data that the user drags over it. If so, also tells the browser, which
   * otherwise wouldn't allow a drop.
   */
  accept(event: ToolkitDragEvent, name: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop'): boolean {
    const type = this.manager.GetDropTargetType(event);
    const options = this.manager.getComponent()?.getOptions().dnd?.drop ?? {};
    const isAccepted = !!type && this.#isAccepted(event, name, options[type]);
    if (isAccepted) event.preventDefault();
    return isAccepted;
  }

  #isAccepted(
    event: ToolkitDragEvent,
    name: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop',
    options: DropOptions = {},
  ): boolean {
    const native = event.getNativeEvent();
    const isRejected = options[name]?.(native, this.manager.GetDropEventPayload(event));
    if (native.defaultPrevented) return true;
    if (typeof isRejected === 'boolean' && !this.manager.getCtx().isCustomElement()) return !isRejected;
    const offeredTypes = new Set(native.dataTransfer?.types);
    // Browsers store these names in lowercase.
    return listOf(options.dataTypes).some((dataType) => offeredTypes.has(dataType.toLowerCase()));
  }

  #optionsOf(type: string): DragOptions | undefined {
    return this.manager.getComponent()?.getOptions().dnd?.drag?.[type];
  }
}
