/*
 * Performs one random action per call of `act`, through typing, keys, mouse, touch or a change to
 * an element, and returns it in words for the list of steps. Choices are drawn from a `Random`
 * that the caller also draws from, so an added, skipped or reordered draw shifts all later actions
 * of the same seed. Pointer actions first let the page find a visible target, then act at its
 * center. Holds and swipes go through the devtools session.
 */
import type { Random } from 'definition';
import type { CDPSession, Page } from 'playwright';
import { changeElement, interruptTyping } from './program.ts';
import type { InputMethod } from './settings.ts';
import { findTarget, isTyping, type Target } from './sights.ts';

/**
 * Repeated entries give a key a larger share: Tab fills 4 of the 25 places.
 */
const keys = [
  ...['Tab', 'Tab', 'Tab', 'Tab', 'Shift+Tab', 'Enter', 'Enter', 'Space', 'Space', 'Escape', 'F2', 'Delete'],
  ...['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'PageDown', 'PageUp'],
  ...['Shift+ArrowDown', 'Control+a', 'Shift+F10', 'Backspace'],
] as const;

const texts = ['a', 'abc', '12', '-3.5', '3/4/2026', '<b>', 'Ünïcode', '  ', '99999999999'] as const;

/** Performs random actions. */
export class User {
  constructor(
    private readonly page: Page,
    private readonly devtools: CDPSession,
    private readonly random: Random,
    private readonly inputMethod: InputMethod,
  ) {}

  /** Performs one action, and returns its description. */
  async act(): Promise<string> {
    // The four numbers select the kind of change, the element, the property and its value.
    if (this.inputMethod === 'program') return this.page.evaluate(changeElement, this.#chances(4));
    if (this.random.chance(0.15)) {
      // Drawn before it's known whether a field has the focus. If none has, the step continues
      // below as a key press or pointer action.
      const text = this.random.pick(texts);
      if (await this.page.evaluate(isTyping)) {
        await this.page.keyboard.type(text);
        const interruption = this.random.chance(0.3)
          ? await this.page.evaluate(interruptTyping, this.random.next())
          : undefined;
        return [`typed "${text}"`, ...(interruption ? [interruption] : [])].join(', ');
      }
    }
    return this.inputMethod === 'keys' ? this.#press() : this.#point();
  }

  #chances(count: number): readonly number[] {
    return Array.from({ length: count }, () => this.random.next());
  }

  async #press(): Promise<string> {
    const key = this.random.pick(keys);
    await this.page.keyboard.press(key);
    return `pressed ${key}`;
  }

  async #point(): Promise<string> {
    const kindOfAction = this.random.next();
    // The first number decides between controls and all elements, the other eight are candidates
    // tried in turn. All nine are drawn even if the first candidate fits, so later draws don't
    // depend on that.
    const target = await this.page.evaluate(findTarget, this.#chances(9));
    if (!target) return 'nothing';
    const action =
      this.inputMethod === 'touch' ? await this.#touch(kindOfAction, target) : await this.#click(kindOfAction, target);
    return `${action} ${target.name}`;
  }

  async #touch(kindOfAction: number, { x, y }: Target): Promise<string> {
    if (kindOfAction < 0.7) {
      await this.page.touchscreen.tap(x, y);
      return 'tapped';
    }
    const isLong = kindOfAction < 0.8;
    const [right, down] = this.random.pick([
      [80, 0],
      [-80, 0],
      [0, 120],
      [0, -120],
    ]);
    // `part` is the fraction of the swipe covered: from x = 100 with `right` = 80, the moves reach
    // 116, 148 and 180. The protocol requires an empty list of points for `touchEnd`.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part: number) =>
      this.devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: type === 'touchEnd' ? [] : [{ x: x + right * part, y: y + down * part }],
      });
    await touch('touchStart', 0);
    if (isLong) await this.page.waitForTimeout(900);
    else for (const part of [0.2, 0.6, 1]) await touch('touchMove', part);
    await touch('touchEnd', 1);
    return isLong ? 'held' : `swiped by ${right}, ${down} over`;
  }

  async #click(kindOfAction: number, { x, y }: Target): Promise<string> {
    const { mouse } = this.page;
    if (kindOfAction < 0.6) {
      const isAdding = this.random.chance(0.2);
      if (isAdding) await this.page.keyboard.down('Control');
      // Live data can move rows during a slow press.
      await mouse.click(x, y, { delay: this.random.pick([0, 0, 200]) });
      if (isAdding) await this.page.keyboard.up('Control');
      return isAdding ? 'clicked with Control' : 'clicked';
    }
    if (kindOfAction < 0.7) {
      await mouse.dblclick(x, y);
      return 'double-clicked';
    }
    // The wheel and the button act wherever the pointer is, so it has to get there first.
    await mouse.move(x, y);
    if (kindOfAction < 0.8) return 'hovered over';
    if (kindOfAction < 0.85) {
      await mouse.click(x, y, { button: 'right' });
      return 'right-clicked';
    }
    if (kindOfAction < 0.9) {
      await mouse.wheel(0, 200);
      return 'scrolled over';
    }
    await mouse.down();
    await mouse.move(x + this.random.integer(-120, 120), y + this.random.integer(-120, 120), { steps: 4 });
    await mouse.up();
    return 'dragged';
  }
}
