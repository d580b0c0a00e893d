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

/** What somebody who drags by keys hears first: what has begun, how many others come along, and what the keys do. */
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

type Keys<Component extends TimeComponent, Drag extends TimeDrag> = KeyboardDrag<Component, Drag>;

interface Ongoing<Component extends TimeComponent, Drag extends TimeDrag> {
  readonly drag: Drag;
  /** Undefined for a drag by pointer. */
  readonly keys: Keys<Component, Drag> | undefined;
  /** The time at which the pointer took hold. */
  readonly originTime: number;
  /** Back to what was on show, unless the range has become another one since. */
  readonly restoreView: () => void;
}

/** Lets users move items in time, and change their ends, by mouse, touch and keys. */
export abstract class DragEventManager<
  Component extends TimeComponent & { isAbleTo(change: DragChange): boolean },
  Item extends Peer,
  Drag extends TimeDrag,
> extends TimeComponentEventManager<Component> {
  abstract readonly names: DndNames;
  /** What texts call an item: their keys begin with it. */
  protected abstract readonly thing: 'task' | 'item';
  /** What a drag that begins now would change. */
  #grabbed: DragKind | undefined;
  #ongoing: Ongoing<Component, Drag> | undefined;
  #lastOver: ToolkitDragEvent | undefined;
  #frame: number | undefined;
  #said: string | undefined;
  #isPaused = false;

  /** Items that are being dragged, by whatever means. */
  getDrag(): Drag | undefined {
    return this.#ongoing?.drag;
  }

  /** By which the user drags with keys, where that is a part of a day. Then texts tell the hour of every time. */
  getFineStep(): TimeScaleName | undefined {
    const scale = this.#ongoing?.keys?.getScale();
    return isFineScale(scale) ? scale : undefined;
  }

  override isDraggingItems(): boolean {
    return this.#ongoing !== undefined;
  }

  override IsDragSupported(kind: string): boolean {
    const { move, resize } = this.names.sources;
    return (kind === move && this.#isAbleTo('move')) || (kind === resize && this.#isAbleTo('resize'));
  }

  /** While items are on their way to their places, the pointer meets none of them. */
  setPaused(isPaused: boolean): void {
    const component = this.getComponent();
    if (!component || isPaused === this.#isPaused) return;
    this.#isPaused = isPaused;
    if (isPaused) this.removeListeners(component);
    else this.addListeners(component);
  }

  /** After the data have changed. What has gone can't be dropped any more. */
  followData(): void {
    const ongoing = this.#ongoing;
    if (!ongoing) return;
    if (ongoing.drag.followData()) {
      if (!ongoing.keys) this.#followSoon();
      return;
    }
    this.#end();
    if (ongoing.keys) this.#sayEnd(ongoing.drag, 'Cancelled');
    this.tellView();
  }

  override destroy(): void {
    this.#end();
    super.destroy();
  }

  /** What can be dragged by itself doesn't drag the content. */
  override _onMouseDragStart(event: ToolkitMouseEvent): boolean {
    return !this.#ongoing && this.#getGrip(event) === undefined && super._onMouseDragStart(event);
  }

  /** The item for which the peer stands, if it is one that can be dragged. */
  protected abstract toItem(peer: Peer | undefined): Item | undefined;
  /** What a drag of the item changes that begins at the place of the event. */
  protected abstract getKindAt(item: Item, event: BaseEvent): DragKind | undefined;
  /** What applications get to know of the item and of those that come along. */
  protected abstract getContexts(item: Item): readonly Readonly<Record<string, unknown>>[];
  protected abstract createDrag(item: Item, kind: DragKind, event: ToolkitDragEvent): Drag;
  protected abstract createKeyboardDrag(item: Item, kind: DragKind): Keys<Component, Drag>;
  /** Takes the items to where the pointer is. */
  protected abstract moveDrag(drag: Drag, event: ToolkitDragEvent, originTime: number): void;
  protected abstract isOverTarget(event: ToolkitDragEvent): boolean;
  /** The time under the pointer. */
  protected abstract getTimeAt(event: ToolkitMouseEvent): number;
  /** Returns what leads back to what is on show now. */
  protected abstract keepView(): () => void;
  /** When a drag has begun or ended. */
  protected followDrag(): void {}

  protected override isDndSupported(): boolean {
    return true;
  }

  override IsDragCandidate(peer: Peer | undefined): boolean {
    return this.toItem(peer) !== undefined;
  }

  override SetDragCandidate(event: BaseEvent): void {
    super.SetDragCandidate(event);
    this.#grabbed = this.#getGrip(event);
  }

  override GetDragSourceType(): string | undefined {
    return this.#grabbed && this.toItem(this.DragSource?.getDragObject())
      ? this.names.sources[getChange(this.#grabbed)]
      : undefined;
  }

  override GetDragDataContexts(isCleaned?: boolean): unknown {
    const item = this.toItem(this.DragSource?.getDragObject());
    const all = item ? this.getContexts(item) : [];
    const contexts = isCleaned ? all.map(ToolkitUtils.cleanDragDataContext) : all;
    return this.#grabbed === 'move' ? contexts : contexts.map((dataContext) => ({ dataContext, type: this.#grabbed }));
  }

  override GetDropTargetType(event: ToolkitDragEvent): string | undefined {
    const isLost = this.toItem(this.DragSource?.getDragObject()) !== undefined && !this.#ongoing;
    return !isLost && !this.#isOfOthers(event) && this.isOverTarget(event) ? this.names.target : undefined;
  }

  protected override OnDndDragStart(event: ToolkitDragEvent): void {
    // Browsers don't tell of the end of a drag whose source has left the page.
    if (!this.#ongoing?.keys) this.#callOff();
    // A drag by keys is under way.
    if (this.#ongoing) event.preventDefault();
    else super.OnDndDragStart(event);
    const [item, kind] = [this.toItem(this.DragSource?.getDragObject()), this.#grabbed];
    if (!item || !kind || event.getNativeEvent().defaultPrevented) return;
    // Browsers take their picture of the drag first, and end one whose source changes at once.
    this.#frame = requestAnimationFrame(() => {
      this.#frame = undefined;
      const [originTime, restoreView] = [this.getTimeAt(event), this.#keepView()];
      this.#begin({ drag: this.createDrag(item, kind, event), keys: undefined, originTime, restoreView });
    });
  }

  /** Where the pointer comes to another node, browsers tell only of that. */
  protected override OnDndDragEnter(event: ToolkitDragEvent): void {
    super.OnDndDragEnter(event);
    this.#lastOver = event;
    this.#followSoon();
  }

  protected override OnDndDragOver(event: ToolkitDragEvent): void {
    super.OnDndDragOver(event);
    this.#lastOver = event;
    this.#followSoon();
  }

  protected override OnDndDragLeave(event: ToolkitDragEvent): void {
    super.OnDndDragLeave(event);
    if (!this.isLeaving(event)) return;
    this.#lastOver = undefined;
    this.#followSoon();
  }

  /** Between two nodes of the drawing the pointer leaves nothing. */
  protected isLeaving(event: ToolkitMouseEvent): boolean {
    const { relatedTarget } = event.getNativeEvent();
    return !(relatedTarget instanceof Node && this.getCtx().getContainer().contains(relatedTarget));
  }

  protected override OnDndDrop(event: ToolkitDragEvent): void {
    const ongoing = this.#ongoing;
    const isOwn = ongoing !== undefined && !ongoing.keys;
    if (isOwn) this.moveDrag(ongoing.drag, event, ongoing.originTime);
    super.OnDndDrop(event);
    if (isOwn && event.getNativeEvent().defaultPrevented) this.#drop(ongoing, this.getTimeAt(event));
  }

  protected override OnDndDragEnd(event: ToolkitDragEvent): void {
    super.OnDndDragEnd(event);
    if (!this.#ongoing?.keys) this.#callOff();
  }

  /** What is dragged by keys can go from under a pointer that rests on it. Its tooltip stays. */
  protected override OnMouseOut(event: ToolkitMouseEvent): void {
    super.OnMouseOut(event);
    if (this.#ongoing?.keys) this.#showPlace(event, this.#ongoing.drag);
  }

  protected override OnBlur(event: BaseEvent): void {
    if (this.#ongoing?.keys) this.#callOff();
    super.OnBlur(event);
  }

  /** Ctrl+M moves the item with the keyboard, Alt+S and Alt+E change its ends. Until the drag ends, all keys are for it. */
  protected handleDragKey(event: ToolkitKeyboardEvent): boolean {
    const { keys } = this.#ongoing ?? {};
    if (keys) return this.#dragByKey(keys, event);
    const [focus, kind] = [this.getFocus(), getDragKind(event)];
    if (this.#ongoing || !focus || !kind || !this.#isAbleTo(getChange(kind))) return false;
    const item = this.toItem(focus);
    if (!item) {
      // Else the key would open a menu of the browser on items that can't be dragged.
      event.preventDefault();
      return true;
    }
    const restoreView = this.#keepView();
    const begun = this.createKeyboardDrag(item, kind);
    this.#begin({ drag: begun.drag, keys: begun, originTime: 0, restoreView });
    // Until it ends, the pointer can't change what the keys are for.
    this.getComponent()?.registerAndConstructGlassPane();
    this.getComponent()?.installGlassPane();
    this.#showPlace(event, begun.drag);
    const { translations = {} } = this.getComponent()?.getOptions() ?? {};
    this.#say(introduceDrag(translations, this.thing, kind, begun.drag.getCount() - 1));
    EventManager.consumeEvent(event);
    return true;
  }

  /** Takes the drag to where the pointer was last, against which the view may have moved since. */
  protected moveToPointer(): void {
    const [ongoing, event] = [this.#ongoing, this.#lastOver];
    if (!ongoing || ongoing.keys) return;
    if (!event?.getNativeEvent().defaultPrevented) {
      ongoing.drag.rest();
      this.hideTooltip();
      return;
    }
    this.moveDrag(ongoing.drag, event, ongoing.originTime);
    this.#showPlace(event, ongoing.drag);
    if (this.isByTouch) this.#sayPlace(ongoing.drag, true);
  }

  #begin(ongoing: Ongoing<Component, Drag>): void {
    this.#ongoing = ongoing;
    this.followDrag();
    // It may have gone meanwhile.
    this.followData();
  }

  /** At most once for each picture. */
  #followSoon(): void {
    if (!this.#ongoing) return;
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.moveToPointer();
    });
  }

  #end(): void {
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.#lastOver = undefined;
    this.#said = undefined;
    const ongoing = this.#ongoing;
    this.#ongoing = undefined;
    if (!ongoing) return;
    ongoing.drag.end();
    if (ongoing.keys) this.getComponent()?.unregisterAndDestroyGlassPane();
    this.ClearDropEffect();
    this.hideTooltip();
    this.followDrag();
  }

  /** Applications hear first what the drag has brought into view. */
  #drop({ drag, keys }: Ongoing<Component, Drag>, time?: number): void {
    const dropped = drag.createEvent(time);
    this.#end();
    this.tellView();
    this.getComponent()?.dispatchEvent(dropped);
    if (keys || this.isByTouch) this.#sayEnd(drag, 'Finalized');
  }

  /** What the drag has moved out of view comes back. */
  #callOff(): void {
    const ongoing = this.#ongoing;
    this.#end();
    ongoing?.restoreView();
    // They know of the pages that were turned meanwhile.
    if (ongoing) this.tellView();
    if (ongoing?.keys) this.#sayEnd(ongoing.drag, 'Cancelled');
  }

  #dragByKey(keys: Keys<Component, Drag>, event: ToolkitKeyboardEvent): boolean {
    // It leads away, which calls the drag off.
    if (event.keyCode === ToolkitKeyboardEvent.TAB) return false;
    const ongoing = this.#ongoing;
    if (event.keyCode === ToolkitKeyboardEvent.ENTER && ongoing) this.#drop(ongoing);
    else if (event.keyCode === ToolkitKeyboardEvent.ESCAPE) this.#callOff();
    else if (keys.handleKey(event)) {
      this.#showPlace(event, keys.drag);
      this.#sayPlace(keys.drag);
    } else return true;
    EventManager.consumeEvent(event);
    return true;
  }

  #keepView(): () => void {
    const component = this.getComponent();
    const restore = this.keepView();
    const [start, end] = [component?.getStartTime(), component?.getEndTime()];
    return () => {
      if (component?.getStartTime() === start && component?.getEndTime() === end) restore();
    };
  }

  /** The tooltip of the item tells when it would be. */
  #showPlace(event: BaseEvent, drag: Drag): void {
    const at = drag.getTooltipPlace();
    const { x, y } = this.getCtx().stageToPageCoords(at.x, at.y);
    // The view can have moved on under a pointer that rests.
    this.SetEventInfo(event, 'tooltipDisplayed', false);
    this.ProcessObjectTooltip(event, x, y, drag.getItem());
  }

  /** A key is always answered, also where it leads nowhere. A finger that hardly moves is not. */
  #sayPlace(drag: Drag, isByFinger = false): void {
    const { translations = {} } = this.getComponent()?.getOptions() ?? {};
    const others = isByFinger ? drag.getCount() - 1 : 0;
    const info = ResourceUtils.format(translations[`${this.thing}MoveSelectionInfo`], [others]);
    const place = AriaUtils.processAriaLabel(drag.getText()) ?? '';
    const text = others > 0 && info ? `${place}. ${info}` : place;
    if (isByFinger && text === this.#said) return;
    this.#said = text;
    this.#say(text);
  }

  #sayEnd({ kind }: Drag, end: 'Finalized' | 'Cancelled'): void {
    const change = kind === 'move' ? 'Move' : 'Resize';
    this.#say(this.getComponent()?.getOptions().translations?.[`${this.thing}${change}${end}`]);
  }

  #say(text: string | undefined): void {
    if (text) this.getComponent()?.updateLiveRegionText(text);
  }

  /** The items of another component are nothing to this one, unless the application has given them a type that it accepts here. */
  #isOfOthers(event: ToolkitDragEvent): boolean {
    const { dataTypes, target } = this.names;
    const own = [dataTypes.move, dataTypes.resize];
    const carried = event.getNativeEvent().dataTransfer?.types ?? [];
    if (this.DragSource?.getDragObject() || !carried.some((type) => own.includes(type))) return false;
    const accepted = [this.getComponent()?.getOptions().dnd?.drop?.[target]?.dataTypes ?? []].flat();
    return !accepted.some((type) => !own.includes(type) && carried.includes(type.toLowerCase()));
  }

  #isAbleTo(change: DragChange): boolean {
    return this.getComponent()?.isAbleTo(change) ?? false;
  }

  #getGrip(event: BaseEvent): DragKind | undefined {
    const item = this.toItem(this.GetLogicalObject(event.target));
    const kind = item && this.getKindAt(item, event);
    return kind && this.#isAbleTo(getChange(kind)) ? kind : undefined;
  }
}
