import { untilAborted } from '../../collections/common/untilAborted.ts';
import { recentPointer } from '../../kernel/dom/recentInput.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/gridContract.ts';
import { gridClass } from '../classes.ts';
import type { CurrentCell } from '../gridOptions.ts';
import { describeThing, findAnywhere, findDrawn, findStart, isSamePlace } from './active/currentCell.ts';
import type { GridHost } from './host.ts';
import type { ActivePart, ActiveThing } from './parts.ts';
import { isInSight } from './scrolling/seenCells.ts';
import { indexAxisOf } from './types.ts';

interface ActivateOptions {
  readonly event?: Event;
  /** Leaves the grid where it is scrolled, and the focus where it is. */
  readonly isStill?: boolean;
  /** Leaves only the focus where it is. */
  readonly isAside?: boolean;
  /** Called at the moment when it is another one than before. */
  readonly onChange?: () => void;
}

/** Knows the cell, header or label that keys act on, and keeps the focus there. */
export class GridActive implements ActivePart {
  #current: ActiveThing | undefined;
  #marked: HTMLElement | undefined;
  #focused: HTMLElement | undefined;
  /** As the grid wrote it into the option last, which is no wish of the page. */
  #told: CurrentCell | null | undefined;
  #hasFocus = false;
  /** Of several things that are still on their way to become the active one, only the last one does. */
  #next = new AbortController();
  /** Where the user is being taken, which may move on the way. */
  #heading: ActiveThing | undefined;

  /** Whether its row or column went, or only came to stand elsewhere, since the page was told of it. */
  #isGone = false;
  #isMoved = false;

  constructor(private readonly host: GridHost) {}

  get current(): ActiveThing | undefined {
    return this.#current;
  }

  /** Where the user will be once its cells are there; until then, `current` is where they come from. */
  get heading(): ActiveThing | undefined {
    return this.#heading ?? this.#current;
  }

  /** What shows it. Undefined while it is out of sight. */
  get element(): HTMLElement | undefined {
    return this.#current && this.#elementOf(this.#current);
  }

  attach(ended: AbortSignal): void {
    const { root } = this.host;
    root.tabIndex = -1;
    root.role = 'application';
    root.addEventListener('focusin', (event) => this.#enter(event), { signal: ended });
    root.addEventListener('focusout', (event) => this.#leave(event), { signal: ended });
  }

  reset(): void {
    this.#marked = undefined;
    this.#focused = undefined;
  }

  /** Returns what aborts once the user, or the page, wants something else. */
  #begin(): AbortSignal {
    this.#next.abort();
    this.#next = new AbortController();
    this.#heading = undefined;
    return this.#next.signal;
  }

  /** Takes over the option that the page wrote, after which nothing is selected unless the page says so. */
  async follow({ keepsSelection = false } = {}): Promise<void> {
    const { host } = this;
    const place = host.read('currentCell');
    if (place === this.#told) return;
    const next = this.#begin();
    const selection = host.read('selection');
    const onChange = () => {
      if (!keepsSelection && host.read('selection') === selection) host.parts.selection.clear();
    };
    if (!place) {
      if (!this.#mayChange(null)) return;
      this.clear();
      onChange();
      return;
    }
    const target = findDrawn(host, place) ?? (await findAnywhere(host, place));
    if (!target || next.aborted) return;
    // A user who writes somewhere else on the page goes on writing there.
    const { activeElement } = document;
    const isAside = activeElement !== document.body && !host.root.contains(activeElement);
    await this.activate(target, { isAside, onChange });
  }

  restore(): void {
    const place = this.host.read('currentCell');
    const target = place ? findDrawn(this.host, place) : undefined;
    if (target) void this.activate(target, { isStill: true });
    else if (place && this.#current) void this.#findAgain(place, this.#current);
  }

  /** Looks for what is out of sight, without taking the user there. */
  async #findAgain(place: CurrentCell, current: ActiveThing): Promise<void> {
    const next = this.#begin();
    const found = await findAnywhere(this.host, place);
    if (next.aborted) return;
    if (found?.type === 'cell') {
      this.moveTo('row', found.row);
      this.moveTo('column', found.column);
    } else if (found?.type === 'header') this.moveTo(indexAxisOf(found.axis), found.index);
    else this.#replace(current);
    this.settle();
  }

  async activate(target: ActiveThing, options: ActivateOptions = {}): Promise<boolean> {
    const { event, isStill = false, isAside = isStill } = options;
    const { host } = this;
    const next = this.#begin();
    // Listeners are told of keys, which nobody knows before it is drawn.
    this.#heading = target;
    if (!(isStill || findStart(host, target)))
      await untilAborted(host.parts.viewport.reveal(this.#placeOf(target)), next);
    if (next.aborted) return false;
    const thing = findStart(host, this.#heading);
    this.#heading = undefined;
    if (!thing) return false;
    const currentCell = describeThing(host, thing);
    // Of what spans several rows or columns, only a part may have been drawn before.
    const hasGrown = this.element !== undefined && this.element === this.#elementOf(thing);
    const isNew = !(hasGrown || isSamePlace(this.#told, currentCell));
    if (isNew && !this.#mayChange(currentCell, event)) return false;
    const before = this.#hasFocus ? this.#current : undefined;
    this.#current = thing;
    if (isNew) {
      this.#told = currentCell;
      host.parts.selection.frontier = undefined;
      options.onChange?.();
    }
    if (isNew || !this.#hasFocus) host.parts.texts.tellActive(thing, before);
    if (isNew) host.write({ currentCell }, { event, writesBack: true });
    this.#hasFocus ||= !isAside;
    this.show();
    // What the user does next is meant for it, also while its surroundings are still being fetched.
    if (!isStill) void host.parts.viewport.reveal(this.#placeOf(thing)).then(() => this.show());
    return isNew;
  }

  /** The same for something in sight, at once. Returns false when a listener objected, and all that goes with it has to stay, too. */
  goTo(target: ActiveThing, event: Event): boolean {
    const { selection } = this.host.parts;
    const { frontier } = selection;
    selection.frontier = undefined;
    void this.activate(target, { event });
    if (equals(this.#current, findStart(this.host, target))) return true;
    selection.frontier = frontier;
    return false;
  }

  show(): void {
    const { element } = this;
    if (this.#marked !== element) this.#marked?.classList.remove(gridClass.active);
    this.#marked = element;
    element?.classList.add(gridClass.active);
    this.host.parts.rowMove.follow();
    this.#showFocus(this.#corner ?? element);
  }

  /** While the user extends the selection from the active cell, they are at its moving corner. */
  get #corner(): HTMLElement | undefined {
    const { cells, parts } = this.host;
    const { frontier } = parts.selection;
    return frontier && this.#current?.type === 'cell' ? cells.at(frontier.row, frontier.column)?.element : undefined;
  }

  #showFocus(element: HTMLElement | undefined): void {
    const { root, parts } = this.host;
    if (this.#focused && this.#focused !== element) {
      this.#setStop(false);
      parts.texts.unname(this.#focused);
    }
    this.#focused = element;
    if (!element) return;
    this.#setStop(this.#hasFocus);
    parts.texts.name(element);
    const { activeElement } = document;
    const isFree =
      activeElement === root ||
      activeElement === document.body ||
      parts.texts.isReading ||
      this.#isInGrid(activeElement);
    if (this.#hasFocus && isFree && !parts.editing.cell && !element.contains(activeElement)) {
      element.focus({ preventScroll: true });
    }
  }

  clear(): void {
    this.#current = undefined;
    this.#told = null;
    this.host.write({ currentCell: null }, { writesBack: true });
    this.show();
  }

  shift(axis: GridAxis, at: number, by: number, key?: unknown): void {
    const heading = this.#heading && indexOn(axis, this.#heading);
    if (this.#heading && heading !== undefined && heading >= at) {
      this.#heading = movedTo(this.#heading, axis, Math.max(at, heading + by));
    }
    const active = this.#current;
    if (active?.type === 'label' || !active) return;
    if (this.#isGone && by > 0 && key !== undefined && equals(key, this.#keyOn(axis))) {
      this.#isGone = false;
      this.moveTo(axis, at);
      return;
    }
    const index = indexOn(axis, active) ?? -1;
    if (index < at) return;
    const isGone = by < 0 && index < at - by;
    this.#isGone ||= isGone;
    this.moveTo(axis, isGone ? at : index + by);
  }

  moveTo(axis: GridAxis, index: number): void {
    const active = this.#current;
    if (!active || (indexOn(axis, active) ?? index) === index) return;
    this.#current = movedTo(active, axis, index);
    this.#isMoved = true;
  }

  settle(event?: Event): void {
    const active = this.#current;
    if (this.#isGone && active) this.#replace(active);
    else if (this.#isMoved && active) {
      // What has moved out of sight has the keys that it had.
      const currentCell = { ...this.#told, ...describeThing(this.host, active) };
      this.#told = currentCell;
      this.host.write({ currentCell }, { event, writesBack: true });
    }
    this.#isGone = false;
    this.#isMoved = false;
    this.show();
  }

  focus(): void {
    this.#hasFocus = true;
    const { element } = this;
    if (element) element.focus({ preventScroll: true });
    else this.host.frame.databody.focus({ preventScroll: true });
  }

  /** The user has gone elsewhere, so that nothing here takes the focus back. */
  releaseFocus(): void {
    this.#hasFocus = false;
  }

  /** False when a listener objected, and the option is as before. */
  #mayChange(currentCell: CurrentCell | null, event?: Event): boolean {
    const { host } = this;
    const previousCurrentCell = this.#told ?? null;
    if (host.emit('beforeCurrentCell', event, { currentCell, previousCurrentCell })) return true;
    if (host.read('currentCell') !== previousCurrentCell) {
      host.write({ currentCell: previousCurrentCell }, { writesBack: true });
    }
    return false;
  }

  /**
   * Keyboard users go on with what has taken the place of something that is gone. Those who have scrolled away from it stay where they
   * are.
   */
  #replace(gone: ActiveThing): void {
    this.clear();
    const next = this.#limit(gone);
    if (!this.#hasFocus || !next) return;
    const isSeen = isInSight(this.host, 'row', next.row) && isInSight(this.host, 'column', next.column);
    void this.activate(next, { isStill: !isSeen });
  }

  #keyOn(axis: GridAxis): unknown {
    const told = this.host.read('currentCell');
    return told?.type === 'cell' ? told.keys?.[axis] : told?.type === 'header' ? told.key : undefined;
  }

  /** The same place, or the last one where it is beyond the end. */
  #limit(active: ActiveThing): Extract<ActiveThing, { type: 'cell' }> | undefined {
    const { row, column } = this.host.windows;
    const within = (index: number, { count, end }: typeof row) => Math.min(index, (count < 0 ? end : count) - 1);
    if (active.type !== 'cell') return undefined;
    const place = { row: within(active.row, row), column: within(active.column, column) };
    return place.row < 0 || place.column < 0 ? undefined : { type: 'cell', ...place };
  }

  #elementOf(thing: ActiveThing): HTMLElement | undefined {
    const { cells, headers, frame } = this.host;
    if (thing.type === 'cell') return cells.at(thing.row, thing.column)?.element;
    if (thing.type === 'header') return headers.at(thing.axis, thing.index, thing.level)?.element;
    const label = frame.canvas.querySelector<HTMLElement>(`[data-label="${thing.axis} ${thing.level}"]`);
    return label ?? undefined;
  }

  #isInGrid(element: Element | null): boolean {
    return element !== null && this.host.frame.databody.contains(element) && this.#focused?.contains(element) !== true;
  }

  #enter({ target }: FocusEvent): void {
    const isArriving = !this.#hasFocus;
    const { root, frame, cells } = this.host;
    // A press on a scroll bar comes here too, and must not take the user to another place.
    const isMeant = target === root || (target === frame.databody && !recentPointer());
    const first = cells.size > 0 ? ({ type: 'cell', row: 0, column: 0 } as const) : undefined;
    const place = this.#current ?? first;
    if (isMeant && place && (isArriving || !this.#current)) void this.activate(place);
    else if (isMeant) this.show();
    this.#hasFocus = true;
    this.#setStop(true);
  }

  #leave({ relatedTarget }: FocusEvent): void {
    if (relatedTarget instanceof Node && this.host.root.contains(relatedTarget)) return;
    this.#setStop(false);
    // A cell that leaves the page takes the focus with it, without going anywhere.
    if (relatedTarget) this.#hasFocus = false;
  }

  /** While the user is in the grid, the Tab key leads on from where they are. From outside, it leads to the scroller. */
  #setStop(isStop: boolean): void {
    if (this.#focused) this.#focused.tabIndex = isStop ? 0 : -1;
  }

  #placeOf(target: ActiveThing): GridPlace<number> {
    if (target.type === 'cell') return target;
    if (target.type === 'label') return { row: -1, column: -1 };
    return indexAxisOf(target.axis) === 'row' ? { row: target.index, column: -1 } : { row: -1, column: target.index };
  }
}

/** Undefined for what belongs to no row or column alone. */
function indexOn(axis: GridAxis, thing: ActiveThing): number | undefined {
  if (thing.type === 'cell') return thing[axis];
  return thing.type === 'header' && indexAxisOf(thing.axis) === axis ? thing.index : undefined;
}

function movedTo(thing: ActiveThing, axis: GridAxis, index: number): ActiveThing {
  if (thing.type === 'cell') return { ...thing, [axis]: index };
  return thing.type === 'header' ? { ...thing, index } : thing;
}
