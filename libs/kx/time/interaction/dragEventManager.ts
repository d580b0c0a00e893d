import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitDragEvent, ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { AriaUtils } from '../../plx/scene/ariaUtils.ts';
import { ToolkitUtils } from '../../plx/scene/toolkitUtils.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import type { TimeComponent } from '../component/timeComponent.ts';
import { TimeComponentEventManager } from '../component/timeComponentEventManager.ts';
import { isFineScale, type TimeScaleName } from '../scales.ts';
import { type DndNames, type DragChange, getChange } from './dnd.ts';
import { type DragKind, getDragKind } from './dragKind.ts';
import type { KeyboardDrag } from './keyboardDrag.ts';
import type { TimeDrag } from './timeDrag.ts';

/**
 * Returns the announcement for the start of a keyboard drag: the change, the number of other items, and instructions
 * for the keys.
 */
function introduceDrag(
  texts: Readonly<Record<string, string | undefined>>,
  thing: 'task' | 'item',
  kind: DragKind,
  others: number,
): string {
  const change = `${thing}${kind === 'move' ? 'Move' : 'Resize'}`;
  const edge = { move: '', start: 'Start', end: 'End' }[kind];
  const selection = others > 0 ? ResourceUtils.format(texts[`${change}SelectionInfo`], [others]) : undefined;
  const parts = [texts[`${change}${edge}Initiated`], selection, texts[`${change}InitiatedInstruction`]];
  return `${parts.filter(Boolean).join('. ')}.`;
}

type AnyKeyboardDrag<Component extends TimeComponent, Drag extends TimeDrag> = KeyboardDrag<Component, Drag>;

interface OngoingDrag<Component extends TimeComponent, Drag extends TimeDrag> {
  readonly drag: Drag;
  /** Undefined for a drag by pointer. */
  readonly keyboardDrag: AnyKeyboardDrag<Component, Drag> | undefined;
  /** Time under the pointer when the drag started. */
  readonly originTime: number;
  /** Restores the previous view, unless the range has changed since. */
  readonly restoreView: () => void;
}

/** Lets users move items in time, and change their start and end, by mouse, touch and keyboard. */
export abstract class DragEventManager<
  Component extends TimeComponent & { isAbleTo(change: DragChange): boolean },
  Item extends Peer,
  Drag extends TimeDrag,
> extends TimeComponentEventManager<Component> {
  abstract readonly names: DndNames;
  /** Prefix of the translation keys for an item. */
  protected abstract readonly textPrefix: 'task' | 'item';
  /** Change that a drag would make if it started now. */
  #grabbedKind: DragKind | undefined;
  #ongoing: OngoingDrag<Component, Drag> | undefined;
  #lastPointerEvent: ToolkitDragEvent | undefined;
  #frame: number | undefined;
  #lastAnnouncement: string | undefined;
  #isPaused = false;

  /** Current drag, by pointer or keyboard. */
  getDrag(): Drag | undefined {
    return this.#ongoing?.drag;
  }

  /** Step of the current keyboard drag, if it's shorter than a day. Texts then include the time of day. */
  getFineStep(): TimeScaleName | undefined {
    const scale = this.#ongoing?.keyboardDrag?.getScale();
    return isFineScale(scale) ? scale : undefined;
  }

  override isDraggingItems(): boolean {
    return this.#ongoing !== undefined;
  }

  override IsDragSupported(kind: string): boolean {
    const { move, resize } = this.names.sources;
    return (kind === move && this.#isAbleTo('move')) || (kind === resize && this.#isAbleTo('resize'));
  }

  /** Paused while items are animated, so that they don't react to the pointer. */
  setPaused(isPaused: boolean): void {
    const component = this.getComponent();
    if (!component || isPaused === this.#isPaused) return;
    this.#isPaused = isPaused;
    if (isPaused) this.removeListeners(component);
    else this.addListeners(component);
  }

  /** Call this after the data has changed. Ends the drag if its items no longer exist. */
  updateForNewData(): void {
    const ongoing = this.#ongoing;
    if (!ongoing) return;
    if (ongoing.drag.followData()) {
      if (!ongoing.keyboardDrag) this.#scheduleMove();
      return;
    }
    this.#end();
    if (ongoing.keyboardDrag) this.#announceEnd(ongoing.drag, 'Cancelled');
    this.reportViewport();
  }

  override destroy(): void {
    this.#end();
    super.destroy();
  }

  /** Dragging an item must not drag the content too. */
  override _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    return !this.#ongoing && this.#getGrabbedKind(event) === undefined && super._onMouseDragStart(event);
  }

  /** Returns the draggable item that the peer represents. */
  protected abstract toItem(peer: Peer | undefined): Item | undefined;
  /** Returns the change that a drag of the item makes if it starts with this event. */
  protected abstract getKindAt(item: Item, event: BaseEvent): DragKind | undefined;
  /** Returns the data that applications get about the item, and about those dragged with it. */
  protected abstract getContexts(item: Item): readonly Readonly<Record<string, unknown>>[];
  protected abstract createDrag(item: Item, kind: DragKind, event: ToolkitDragEvent): Drag;
  protected abstract createKeyboardDrag(item: Item, kind: DragKind): AnyKeyboardDrag<Component, Drag>;
  /** Moves the items to the pointer. */
  protected abstract moveDrag(drag: Drag, event: ToolkitDragEvent, originTime: number): void;
  protected abstract isOverTarget(event: ToolkitDragEvent): boolean;
  /** Returns the time under the pointer. */
  protected abstract getTimeAt(event: ToolkitMouseEvent): number;
  /** Returns a function that restores the current view. */
  protected abstract createViewRestorer(): () => void;
  /** Called when a drag has started or ended. */
  protected updateForDrag(): void {}

  protected override isDndSupported(): boolean {
    return true;
  }

  override IsDragCandidate(peer: Peer | undefined): boolean {
    return this.toItem(peer) !== undefined;
  }

  override SetDragCandidate(event: BaseEvent): void {
    super.SetDragCandidate(event);
    this.#grabbedKind = this.#getGrabbedKind(event);
  }

  override GetDragSourceType(): string | undefined {
    return this.#grabbedKind && this.toItem(this.DragSource?.getDragObject())
      ? this.names.sources[getChange(this.#grabbedKind)]
      : undefined;
  }

  override GetDragDataContexts(isCleaned?: boolean): unknown {
    const item = this.toItem(this.DragSource?.getDragObject());
    const all = item ? this.getContexts(item) : [];
    const contexts = isCleaned ? all.map(ToolkitUtils.cleanDragDataContext) : all;
    return this.#grabbedKind === 'move'
      ? contexts
      : contexts.map((dataContext) => ({ dataContext, type: this.#grabbedKind }));
  }

  override GetDropTargetType(event: ToolkitDragEvent): string | undefined {
    const hasEnded = this.toItem(this.DragSource?.getDragObject()) !== undefined && !this.#ongoing;
    return !hasEnded && !this.#isFromOtherComponent(event) && this.isOverTarget(event) ? this.names.target : undefined;
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    // Browsers don't report the end of a drag whose source has left the page.
    if (!this.#ongoing?.keyboardDrag) this.#cancel();
    // A keyboard drag is in progress.
    if (this.#ongoing) event.preventDefault();
    else super.OnDndDragStart(event);
    const [item, kind] = [this.toItem(this.DragSource?.getDragObject()), this.#grabbedKind];
    if (!item || !kind || event.getNativeEvent().defaultPrevented) return;
    // Browsers first take an image of the source, and cancel the drag if the source changes immediately.
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      const [originTime, restoreView] = [this.getTimeAt(event), this.#createSafeViewRestorer()];
      this.#begin({ drag: this.createDrag(item, kind, event), keyboardDrag: undefined, originTime, restoreView });
    });
  }

  /** When the pointer enters another node, browsers send only this event, and no `dragover`. */
  protected override OnDndDragEnter(event: ToolkitDragEvent): void {
    super.OnDndDragEnter(event);
    this.#lastPointerEvent = event;
    this.#scheduleMove();
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    this.#lastPointerEvent = event;
    this.#scheduleMove();
  }

  protected override OnDndDragLeave(event: ToolkitDragEvent): void {
    super.OnDndDragLeave(event);
    if (!this.isLeaving(event)) return;
    this.#lastPointerEvent = undefined;
    this.#scheduleMove();
  }

  /** Moving between two nodes of the drawing doesn't count as leaving. */
  protected isLeaving(event: ToolkitMouseEvent): boolean {
    const { relatedTarget } = event.getNativeEvent();
    return !(relatedTarget instanceof Node && this.getCtx().getContainer().contains(relatedTarget));
  }

  protected override OnDndDrop(event: ToolkitDragEvent): void {
    const ongoing = this.#ongoing;
    const isPointerDrag = ongoing !== undefined && !ongoing.keyboardDrag;
    if (isPointerDrag) this.moveDrag(ongoing.drag, event, ongoing.originTime);
    super.OnDndDrop(event);
    if (isPointerDrag && event.getNativeEvent().defaultPrevented) this.#drop(ongoing, this.getTimeAt(event));
  }

  protected override OnDndDragEnd(event: ToolkitDragEvent): void {
    super.OnDndDragEnd(event);
    if (!this.#ongoing?.keyboardDrag) this.#cancel();
  }

  /** During a keyboard drag, the item can move away from a resting pointer. Its tooltip stays. */
  protected override OnMouseOut(event: ToolkitMouseEvent): void {
    super.OnMouseOut(event);
    if (this.#ongoing?.keyboardDrag) this.#showTimesInTooltip(event, this.#ongoing.drag);
  }

  protected override OnBlur(event: BaseEvent): void {
    if (this.#ongoing?.keyboardDrag) this.#cancel();
    super.OnBlur(event);
  }

  /** Ctrl+M moves the focused item, Alt+S and Alt+E change its start and end. Until the drag ends, it gets all keys. */
  protected handleDragKey(event: ToolkitKeyboardEvent): boolean {
    const { keyboardDrag } = this.#ongoing ?? {};
    if (keyboardDrag) return this.#dragByKey(keyboardDrag, event);
    const [focus, kind] = [this.getFocus(), getDragKind(event)];
    if (this.#ongoing || !focus || !kind || !this.#isAbleTo(getChange(kind))) return false;
    const item = this.toItem(focus);
    if (!item) {
      // Otherwise the key would open a browser menu on items that can't be dragged.
      event.preventDefault();
      return true;
    }
    const restoreView = this.#createSafeViewRestorer();
    const newDrag = this.createKeyboardDrag(item, kind);
    this.#begin({ drag: newDrag.drag, keyboardDrag: newDrag, originTime: 0, restoreView });
    // Until the drag ends, the pointer must not select or focus other items.
    this.getComponent()?.registerAndConstructGlassPane();
    this.getComponent()?.installGlassPane();
    this.#showTimesInTooltip(event, newDrag.drag);
    const { translations = {} } = this.getComponent()?.getOptions() ?? {};
    this.#announce(introduceDrag(translations, this.textPrefix, kind, newDrag.drag.getCount() - 1));
    EventManager.consumeEvent(event);
    return true;
  }

  /** Moves the drag to the last position of the pointer. The view may have moved since. */
  protected moveToPointer(): void {
    const [ongoing, event] = [this.#ongoing, this.#lastPointerEvent];
    if (!ongoing || ongoing.keyboardDrag) return;
    if (!event?.getNativeEvent().defaultPrevented) {
      ongoing.drag.showOriginalTimes();
      this.hideTooltip();
      return;
    }
    this.moveDrag(ongoing.drag, event, ongoing.originTime);
    this.#showTimesInTooltip(event, ongoing.drag);
    if (this.isByTouch) this.#announceTimes(ongoing.drag, true);
  }

  #begin(ongoing: OngoingDrag<Component, Drag>): void {
    this.#ongoing = ongoing;
    this.updateForDrag();
    // The items may have been removed since the drag started.
    this.updateForNewData();
  }

  /** Follows the pointer at most once per frame. */
  #scheduleMove(): void {
    if (!this.#ongoing) return;
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.moveToPointer();
    });
  }

  #end(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#lastPointerEvent = undefined;
    this.#lastAnnouncement = undefined;
    const ongoing = this.#ongoing;
    this.#ongoing = undefined;
    if (!ongoing) return;
    ongoing.drag.end();
    if (ongoing.keyboardDrag) this.getComponent()?.unregisterAndDestroyGlassPane();
    this.ClearDropEffect();
    this.hideTooltip();
    this.updateForDrag();
  }

  /** Reports the new viewport before the drop. */
  #drop({ drag, keyboardDrag }: OngoingDrag<Component, Drag>, time?: number): void {
    const dropped = drag.createEvent(time);
    this.#end();
    this.reportViewport();
    this.getComponent()?.dispatchEvent(dropped);
    if (keyboardDrag || this.isByTouch) this.#announceEnd(drag, 'Finalized');
  }

  /** Cancels the drag, and restores the view from before it. */
  #cancel(): void {
    const ongoing = this.#ongoing;
    this.#end();
    ongoing?.restoreView();
    // Near an edge, a drag can turn pages. Applications were notified of these, so they need the restored view too.
    if (ongoing) this.reportViewport();
    if (ongoing?.keyboardDrag) this.#announceEnd(ongoing.drag, 'Cancelled');
  }

  #dragByKey(keyboardDrag: AnyKeyboardDrag<Component, Drag>, event: ToolkitKeyboardEvent): boolean {
    // Tab moves the focus away, which cancels the drag.
    if (event.keyCode === ToolkitKeyboardEvent.TAB) return false;
    const ongoing = this.#ongoing;
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && ongoing) this.#drop(ongoing);
    else if (event.keyCode === ToolkitKeyboardEvent.ESCAPE) this.#cancel();
    else if (keyboardDrag.handleKey(event)) {
      this.#showTimesInTooltip(event, keyboardDrag.drag);
      this.#announceTimes(keyboardDrag.drag);
    } else return true;
    EventManager.consumeEvent(event);
    return true;
  }

  #createSafeViewRestorer(): () => void {
    const component = this.getComponent();
    const restore = this.createViewRestorer();
    const [start, end] = [component?.getStartTime(), component?.getEndTime()];
    return () => {
      if (component?.getStartTime() === start && component?.getEndTime() === end) restore();
    };
  }

  /** Shows the tooltip of the dragged item, with the new times. */
  #showTimesInTooltip(event: BaseEvent, drag: Drag): void {
    const point = drag.getTooltipPlace();
    const { x, y } = this.getCtx().stageToPageCoords(point.x, point.y);
    // The view may have moved under a resting pointer.
    this.SetEventInfo(event, 'tooltipDisplayed', false);
    this.ProcessObjectTooltip(event, x, y, drag.getItem());
  }

  /**
   * Announces the new times. Keys always get a response, even if nothing changes. A finger that hardly moves gets none.
   */
  #announceTimes(drag: Drag, isByFinger = false): void {
    const { translations = {} } = this.getComponent()?.getOptions() ?? {};
    const others = isByFinger ? drag.getCount() - 1 : 0;
    const info = ResourceUtils.format(translations[`${this.textPrefix}MoveSelectionInfo`], [others]);
    const itemText = AriaUtils.processAriaLabel(drag.getText()) ?? '';
    const text = others > 0 && info ? `${itemText}. ${info}` : itemText;
    if (isByFinger && text === this.#lastAnnouncement) return;
    this.#lastAnnouncement = text;
    this.#announce(text);
  }

  #announceEnd({ kind }: Drag, end: 'Finalized' | 'Cancelled'): void {
    const change = kind === 'move' ? 'Move' : 'Resize';
    this.#announce(this.getComponent()?.getOptions().translations?.[`${this.textPrefix}${change}${end}`]);
  }

  #announce(text: string | undefined): void {
    if (text) this.getComponent()?.updateLiveRegionText(text);
  }

  /**
   * True for items of another component of the same kind. They're ignored, unless they also have a data type that the
   * application accepts here.
   */
  #isFromOtherComponent(event: ToolkitDragEvent): boolean {
    const { dataTypes, target } = this.names;
    const ownTypes = [dataTypes.move, dataTypes.resize];
    const draggedTypes = event.getNativeEvent().dataTransfer?.types ?? [];
    if (this.DragSource?.getDragObject() || !draggedTypes.some((type) => ownTypes.includes(type))) return false;
    const acceptedTypes = [this.getComponent()?.getOptions().dnd?.drop?.[target]?.dataTypes ?? []].flat();
    return !acceptedTypes.some((type) => !ownTypes.includes(type) && draggedTypes.includes(type.toLowerCase()));
  }

  #isAbleTo(change: DragChange): boolean {
    return this.getComponent()?.isAbleTo(change) ?? false;
  }

  #getGrabbedKind(event: BaseEvent): DragKind | undefined {
    const item = this.toItem(this.GetLogicalObject(event.target));
    const kind = item && this.getKindAt(item, event);
    return kind && this.#isAbleTo(getChange(kind)) ? kind : undefined;
  }
}
