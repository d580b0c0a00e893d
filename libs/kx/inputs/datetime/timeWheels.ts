import { Logger } from '../../kernel/logger.ts';
import { makeNode } from './pickerNodes.ts';
import {
  areLinked,
  nearestEnabled,
  type TimeSettings,
  type WheelItem,
  type WheelName,
  wheelItems,
} from './timeWheelsModel.ts';
import './timeWheels.css';

const wheelClasses: Readonly<Record<WheelName, string>> = {
  h: 'kx-timepicker-hour',
  m: 'kx-timepicker-minute',
  a: 'kx-timepicker-meridian',
};

export interface TimeWheelsOwner {
  /** Called when the user has turned a wheel to another time. */
  turned(minutes: number, event: Event): void;
  readonly names: Readonly<Record<WheelName, string>>;
}

const isWheelName = (letter: string): letter is WheelName => Object.hasOwn(wheelClasses, letter);

/**
 * Time without "scroll" events after which a wheel counts as stopped, in milliseconds. Wheels keep rolling when the
 * finger is lifted.
 */
const restTime = 120;

/** One wheel: a list that snaps to its lines when it scrolls. */
class Wheel {
  readonly element: HTMLElement;
  #items: readonly WheelItem[] = [];
  #index = 0;
  #restTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly name: WheelName,
    label: string,
    private readonly choose: (item: WheelItem, event: Event) => void,
  ) {
    this.element = makeNode('div', {
      class: `kx-timepicker-wheel ${wheelClasses[name]}`,
      role: 'spinbutton',
      tabindex: '0',
      'aria-label': label,
    });
    this.element.addEventListener('scroll', (event) => this.#handleScroll(event), { passive: true });
    this.element.addEventListener('click', (event) => this.#handleClick(event));
  }

  show(items: readonly WheelItem[]): void {
    const index = items.findIndex(({ isCurrent }) => isCurrent);
    const isSame = items.map(describe).join() === this.#items.map(describe).join();
    this.#items = items;
    this.#index = index;
    if (!isSame) this.element.replaceChildren(...items.map(makeItem));
    this.element.ariaValueNow = String(index);
    this.element.ariaValueText = items[index]?.text ?? '';
    for (const [itemIndex, item] of [...this.element.children].entries())
      item.classList.toggle('kx-selected', itemIndex === index);
    this.scrollToCurrentLine();
  }

  /** Scrolls to the current line. This has no effect while the wheel is hidden. */
  scrollToCurrentLine(): void {
    if (this.#restTimer !== undefined) return;
    if (!this.#isAtCurrentLine) this.element.scrollTop = this.#index * this.#lineHeight;
  }

  turn(step: number, event: Event): void {
    this.cancelRestTimer();
    const index = nearestEnabled(this.#items, Math.min(Math.max(this.#index + step, 0), this.#items.length - 1), step);
    this.#stopAt(index, event);
  }

  /** Stops a rolling wheel, and selects the line that it shows. */
  stopAndSelect(event: Event): void {
    if (this.#restTimer === undefined) return;
    this.cancelRestTimer();
    if (this.#lineHeight === 0) return;
    const index = Math.round(this.element.scrollTop / this.#lineHeight);
    this.#stopAt(nearestEnabled(this.#items, index, index - this.#index), event);
  }

  cancelRestTimer(): void {
    clearTimeout(this.#restTimer);
    this.#restTimer = undefined;
  }

  get isRolling(): boolean {
    return this.#restTimer !== undefined;
  }

  get #lineHeight(): number {
    return this.element.firstElementChild?.getBoundingClientRect().height ?? 0;
  }

  get #isAtCurrentLine(): boolean {
    return Math.abs(this.element.scrollTop - this.#index * this.#lineHeight) < 1;
  }

  #handleScroll(event: Event): void {
    // Ignores scrolling by `scrollToCurrentLine`. Selecting a line now would undo a choice that the user has made in
    // the meantime.
    if (this.#restTimer === undefined && this.#isAtCurrentLine) return;
    clearTimeout(this.#restTimer);
    this.#restTimer = setTimeout(() => this.stopAndSelect(event), restTime);
  }

  #handleClick(event: Event): void {
    const { target } = event;
    const index = [...this.element.children].findIndex((item) => target instanceof Node && item.contains(target));
    if (index < 0 || this.#items[index]?.isDisabled) return;
    this.cancelRestTimer();
    this.#stopAt(index, event);
  }

  #stopAt(index: number, event: Event): void {
    const item = this.#items[index];
    if (item && index !== this.#index) this.choose(item, event);
    else this.scrollToCurrentLine();
  }
}

const describe = ({ text, isDisabled }: WheelItem) => `${text}${isDisabled ? ' off' : ''}`;

function makeItem({ text, isDisabled }: WheelItem, position: number): HTMLElement {
  const classes = `kx-timepicker-wheel-item kx-timepicker-wheel-item-position${position}`;
  const content = makeNode('div', { class: 'kx-timepicker-wheel-item-content' }, text);
  return makeNode('div', { class: `${classes}${isDisabled ? ' kx-disabled' : ''}` }, content);
}

/** Wheels for setting a time: hours, minutes, and AM or PM. */
export class TimeWheels {
  readonly element = makeNode('div', { class: 'kx-timepicker-wheel-group', role: 'group' });
  #wheels: readonly Wheel[] = [];
  #settings: TimeSettings | undefined;
  #time = 0;

  constructor(private readonly owner: TimeWheelsOwner) {
    this.element.addEventListener('keydown', (event) => this.#handleKey(event));
    this.element.addEventListener('focusin', () => this.#markActive());
    this.element.addEventListener('focusout', () => this.#markActive(null));
  }

  /** Minutes since midnight. */
  get time(): number {
    return this.#time;
  }

  /** Resets the wheels to the initial time of the settings. */
  open(settings: TimeSettings): void {
    this.cancelTimers();
    this.#settings = settings;
    this.#wheels = [...settings.wheelOrder].flatMap((letter) => {
      if (isWheelName(letter)) {
        return [new Wheel(letter, this.owner.names[letter], (item, event) => this.#turnTo(item.time, event))];
      }
      Logger.error('Unknown wheelOrder code: %s', letter);
      return [];
    });
    this.element.replaceChildren(...this.#wheels.map(({ element }) => element));
    this.show(settings.initial);
  }

  /** Updates the settings. The wheels keep the focus, and don't stop rolling. */
  update(settings: TimeSettings): void {
    const previousSettings = this.#settings;
    if (previousSettings?.wheelOrder !== settings.wheelOrder) {
      this.open(settings);
      return;
    }
    // If the user has turned the wheels to the new time, the initial time stays, so that its line can still be chosen.
    const isOwnChange = settings.initial === this.#time;
    this.#settings = isOwnChange ? { ...settings, initial: previousSettings.initial } : settings;
    // The user sees the line of a rolling wheel together with the other lines.
    this.show(this.#wheels.some(({ isRolling }) => isRolling) ? this.#time : settings.initial);
  }

  show(time: number): void {
    const settings = this.#settings;
    if (!settings) return;
    this.#time = time;
    for (const wheel of this.#wheels) {
      wheel.show(wheelItems(wheel.name, time, settings));
    }
  }

  /** Must be called when the wheels have become visible. */
  scrollToCurrentTime(): void {
    for (const wheel of this.#wheels) wheel.scrollToCurrentLine();
  }

  focus(): void {
    this.#wheels[0]?.element.focus({ preventScroll: true });
  }

  /** Selects the time that the wheels show, even if a wheel is still rolling. */
  stopAndSelect(event: Event): void {
    for (const wheel of this.#wheels) wheel.stopAndSelect(event);
  }

  cancelTimers(): void {
    for (const wheel of this.#wheels) wheel.cancelRestTimer();
  }

  #turnTo(time: number, event: Event): void {
    this.show(time);
    this.owner.turned(time, event);
  }

  #handleKey(event: KeyboardEvent): void {
    const wheelIndex = this.#wheels.findIndex(({ element }) => element === event.target);
    const wheel = this.#wheels[wheelIndex];
    if (!wheel) return;
    const steps: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 };
    const step = steps[event.key];
    if (step) {
      event.preventDefault();
      event.stopPropagation();
      wheel.turn(step, event);
    } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
      this.#wheels[wheelIndex + (event.key === 'ArrowLeft' ? -1 : 1)]?.element.focus({ preventScroll: true });
    }
  }

  /** Linked wheels turn together, so they are highlighted together. */
  #markActive(focused: Element | null = document.activeElement): void {
    const settings = this.#settings;
    for (const { element, name } of this.#wheels) {
      const isLinked = settings !== undefined && areLinked(settings) && name !== 'a';
      const isActive = focused !== null && (element === focused || (isLinked && this.element.contains(focused)));
      element.classList.toggle('kx-active', isActive);
    }
  }
}
