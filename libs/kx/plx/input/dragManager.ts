import type { DragOptions, DropOptions, Peer } from '../component/contract.ts';
import type { Point } from '../geom/point.ts';
import type { BaseEvent } from './baseEvent.ts';
import { DragSource } from './dragSource.ts';
import {
  DROP_OFFSET_X_DATA_TYPE,
  DROP_OFFSET_Y_DATA_TYPE,
  forgetDropOffset,
  readDropOffset,
  writeDropOffset,
} from './dropOffset.ts';
import { FocusManager } from './focusManager.ts';
import { ToolkitMouseEvent } from './mouseEvent.ts';
import type { ManagedComponent } from './peerManager.ts';

export type ToolkitDragEvent = ToolkitMouseEvent<DragEvent>;

const listOf = (types: string | readonly string[] = []) => (typeof types === 'string' ? [types] : types);

/** Lets items be dragged out of a component, and others be dropped on it, as its `dnd` options say. */
export abstract class DragManager<
  Component extends ManagedComponent = ManagedComponent,
> extends FocusManager<Component> {
  static readonly DROP_OFFSET_X_DATA_TYPE = DROP_OFFSET_X_DATA_TYPE;
  static readonly DROP_OFFSET_Y_DATA_TYPE = DROP_OFFSET_Y_DATA_TYPE;
  /** How far the corner of what is dragged lies from the pointer, also while it only hovers. */
  static readonly readDropOffset = readDropOffset;

  protected DragSource: DragSource | undefined;
  #listening: AbortController | undefined;

  setDragSource(source: DragSource | undefined): void {
    this.DragSource = source;
  }

  protected isDndSupported(): boolean {
    return false;
  }

  /** Whether the component moves or resizes its own items by drags of this kind. */
  IsDragSupported(_kind: string): boolean {
    return false;
  }

  protected IsDragCandidate(_peer: Peer | undefined): boolean {
    return true;
  }

  /** Under which name the `dnd` options hold what concerns the dragged item. Undefined where it can't be dragged. */
  protected GetDragSourceType(_event: ToolkitDragEvent): string | undefined {
    return undefined;
  }

  /** The records of what is dragged; cleaned, they can travel as text. */
  protected GetDragDataContexts(_isCleaned?: boolean): unknown {
    return [];
  }

  protected GetDropOffset(_event: ToolkitDragEvent): Point | undefined {
    return undefined;
  }

  protected GetDropTargetType(_event: ToolkitDragEvent): string | undefined {
    return undefined;
  }

  protected GetDropEventPayload(_event: ToolkitDragEvent): unknown {
    return undefined;
  }

  protected ShowDropEffect(_event: ToolkitDragEvent): void {}

  protected ShowRejectedDropEffect(_event: ToolkitDragEvent): void {
    this.ClearDropEffect();
  }

  protected ClearDropEffect(): void {}

  /** The item under the innermost press can be dragged, and none of the components around it. */
  protected SetDragCandidate(event: BaseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    const isMine = !this.GetEventInfo(event, 'dragSourceSet') && this.IsDragCandidate(peer);
    this.DragSource?.setDragCandidate(isMine ? peer : undefined);
    if (isMine && this.DragSource) this.SetEventInfo(event, 'dragSourceSet', true);
  }

  /** The browser tells of drags at the element around the drawing, which is what it lets the user drag. */
  protected AddDndListeners(): void {
    if (!this.isDndSupported() || this.#listening) return;
    this.setDragSource(new DragSource());
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const context = this.getCtx();
    const listen = (type: keyof HTMLElementEventMap, handle: (event: ToolkitDragEvent) => void) => {
      const wrap = (native: Event) => {
        if (native instanceof DragEvent) handle(new ToolkitMouseEvent(native));
      };
      context.getContainer().addEventListener(type, wrap, { signal });
    };
    listen('dragstart', (event) => this.OnDndDragStart(event));
    listen('drag', (event) => this.OnDndDrag(event));
    listen('dragend', (event) => this.OnDndDragEnd(event));
    listen('dragenter', (event) => this.OnDndDragEnter(event));
    listen('dragover', (event) => this.OnDndDragOver(event));
    listen('dragleave', (event) => this.OnDndDragLeave(event));
    listen('drop', (event) => this.OnDndDrop(event));
    context.addDndEventManager(this);
  }

  protected RemoveDndListeners(): void {
    this.#listening?.abort();
    this.#listening = undefined;
    this.getCtx().removeDndEventManager(this);
  }

  /** Where no component of the drawing has something to drag, the last one asked calls the drag off. */
  protected OnDndDragStart(event: ToolkitDragEvent): void {
    this.DragSource?.startDrag();
    const type = this.GetDragSourceType(event);
    if (!type) {
      this.DragSource?.setDragCandidate(undefined);
      const isAnotherDragged = this.GetEventInfo(event, 'dragStarted');
      if (!isAnotherDragged && this.getCtx().isLastDndEventManager(this)) event.preventDefault();
      return;
    }
    this.SetEventInfo(event, 'dragStarted', true);
    const native = event.getNativeEvent();
    const options = this.#dragOptions(type);
    options?.dragStart?.(native, { [type]: this.GetDragDataContexts() });
    if (native.defaultPrevented || !native.dataTransfer) return;
    const text = JSON.stringify(this.GetDragDataContexts(true));
    for (const dataType of listOf(options?.dataTypes)) native.dataTransfer.setData(dataType, text);
    writeDropOffset(native.dataTransfer, this.GetDropOffset(event));
    this.hideTooltip();
    this.DragSource?.showDragImage(event);
  }

  protected OnDndDrag(event: ToolkitDragEvent): void {
    const type = this.GetDragSourceType(event);
    if (type) this.#dragOptions(type)?.drag?.(event.getNativeEvent());
  }

  /** The item counts as dragged until its callback has heard of the end. */
  protected OnDndDragEnd(event: ToolkitDragEvent): void {
    try {
      const type = this.GetDragSourceType(event);
      if (type) this.#dragOptions(type)?.dragEnd?.(event.getNativeEvent());
    } finally {
      this.DragSource?.setDragCandidate(undefined);
      forgetDropOffset();
    }
  }

  protected OnDndDragEnter(event: ToolkitDragEvent): void {
    this.#showDrop(event, this.#acceptDrop(event, 'dragEnter'));
  }

  protected OnDndDragOver(event: ToolkitDragEvent): void {
    this.#showDrop(event, this.#acceptDrop(event, 'dragOver'));
  }

  protected OnDndDragLeave(event: ToolkitDragEvent): void {
    this.#acceptDrop(event, 'dragLeave');
    this.ClearDropEffect();
  }

  protected OnDndDrop(event: ToolkitDragEvent): void {
    this.#acceptDrop(event, 'drop');
    this.ClearDropEffect();
  }

  #showDrop(event: ToolkitDragEvent, isAccepted: boolean): void {
    if (isAccepted) this.ShowDropEffect(event);
    else this.ShowRejectedDropEffect(event);
  }

  /** Tells the browser, which drops nothing where nobody has accepted it. */
  #acceptDrop(event: ToolkitDragEvent, name: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop'): boolean {
    const type = this.GetDropTargetType(event);
    const isAccepted = !!type && this.#isAccepted(event, name, this.getComponent()?.getOptions().dnd?.drop?.[type]);
    if (isAccepted) event.preventDefault();
    return isAccepted;
  }

  #isAccepted(
    event: ToolkitDragEvent,
    name: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop',
    options: DropOptions = {},
  ): boolean {
    const native = event.getNativeEvent();
    const isRejected = options[name]?.(native, this.GetDropEventPayload(event));
    if (native.defaultPrevented) return true;
    if (typeof isRejected === 'boolean' && !this.getCtx().isCustomElement()) return !isRejected;
    const carried = new Set(native.dataTransfer?.types);
    // Browsers keep these names in small letters.
    return listOf(options.dataTypes).some((dataType) => carried.has(dataType.toLowerCase()));
  }

  #dragOptions(type: string): DragOptions | undefined {
    return this.getComponent()?.getOptions().dnd?.drag?.[type];
  }
}
