/*
 * Sends pointer events made by script, and some real mouse and keyboard input, to a button, and
 * checks which gestures are reported. `touch` acts on the button shown before the current test.
 * The first group attaches gestures and compares the events that the button fires. The second
 * starts context menu detection before each test and stops it afterwards. Its callback prevents
 * the default, which marks the menu as opened.
 */
import {
  attachGestures,
  detachGestures,
  type ElementGestureOptions,
  RecognizedGestureEvent,
} from 'kxs/kxgesture-extension';
import { type MenuGesture, startDetectContextMenuGesture } from 'kxs/kxgestureutils';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
let element: HTMLButtonElement;

beforeEach(async () => {
  element = await page.show('<button>Press</button>');
});

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/**
 * The events have to bubble, because a pressed pointer is followed by listeners on the window.
 * These compare `pointerId`, so the second finger needs its own.
 */
function touch(type: string, x = 0, y = 0, isPrimary = true): void {
  const init = { clientX: x, clientY: y, isPrimary, pointerId: isPrimary ? 1 : 2, pointerType: 'touch' };
  element.dispatchEvent(new PointerEvent(`pointer${type}`, { ...init, bubbles: true, cancelable: true }));
}

describe('gestures on an element', () => {
  it.each<[string, ElementGestureOptions, () => void, string[]]>([
    ['a tap', { tap: true, swipe: 'any' }, () => touch('up', 5), ['tap right']],
    ['a swipe', { tap: true, swipe: 'horizontal' }, () => touch('up', -80), ['swipe left']],
    ['no swipe in another direction', { swipe: 'up' }, () => touch('up', -80), []],
    [
      'a pan that changes direction',
      { pan: 'horizontal' },
      () => {
        touch('move', 20);
        // Directions are measured from where the pointer was pressed, so (20, 50) counts as down.
        // The pan goes on, because `pan` is compared with the direction only at its start.
        touch('move', 20, 50);
        touch('up', 30, 60);
      },
      ['panstart right', 'panmove down', 'panend down'],
    ],
    [
      'the end of a pan that the browser takes over',
      { pan: 'any', swipe: 'any' },
      () => {
        touch('move', 20);
        // A cancellation passes on no position, so the end is reported at x = 20 from the move
        // before, and no swipe follows.
        touch('cancel');
      },
      ['panstart right', 'panend right'],
    ],
    [
      'no gestures with two fingers',
      { tap: true, swipe: 'any' },
      () => {
        touch('down', 0, 0, false);
        touch('up', 80);
      },
      [],
    ],
  ])('are reported as events: %s', (_, options, act, expected) => {
    const events: string[] = [];
    const types = ['tap', 'press', 'swipe', 'panstart', 'panmove', 'panend'];
    for (const type of types) {
      element.addEventListener(type, (event) => {
        if (event instanceof RecognizedGestureEvent) events.push(`${type} ${event.gesture.direction}`);
      });
    }
    attachGestures(element, options);
    // Is ignored, because the button already has gestures. If these options applied, the case that
    // allows only a swipe up would report one to the left.
    attachGestures(element, { tap: true, press: 0, swipe: 'any', pan: 'any' });
    touch('down');
    act();
    detachGestures(element);
    touch('down');
    touch('up');
    expect(events).toEqual(expected);
    expect(element.style.touchAction).toBe('');
  });

  it("include a press, which isn't a tap", async () => {
    const events: string[] = [];
    for (const type of ['tap', 'press']) element.addEventListener(type, () => events.push(type));
    attachGestures(element, { tap: true, press: 10 });
    touch('down');
    await pause(50);
    touch('up');
    touch('down');
    // Moving 50 pixels clears the timer of the press, so the pause after it brings no second
    // press.
    touch('move', 50);
    await pause(50);
    expect(events).toEqual(['press']);
    touch('cancel');
  });
});

describe('the context menu', () => {
  const events: MenuGesture[] = [];
  let end: () => void;

  beforeEach(() => {
    events.length = 0;
    end = startDetectContextMenuGesture(element, (event, gesture) => {
      events.push(gesture);
      event.preventDefault();
    });
  });

  afterEach(() => end());

  it('is requested by the right mouse button and by keys', async () => {
    await userEvent.click(element, { button: 'right' });
    element.focus();
    await userEvent.keyboard('{ContextMenu}');
    await userEvent.keyboard('{Shift>}{F10}{/Shift}');
    expect(events).toEqual(['mouse', 'keyboard', 'keyboard']);
  });

  it('is requested only once by a long press, and the long press causes no click', async () => {
    let clicks = 0;
    element.addEventListener('click', () => {
      clicks += 1;
    });
    touch('down');
    await pause(550);
    // The press was already reported when its timer ran out, so this event only has its default
    // prevented and adds no second entry.
    element.dispatchEvent(new PointerEvent('contextmenu', { pointerType: 'touch', bubbles: true, cancelable: true }));
    touch('up');
    // By default, the browser would click the part of the menu that is now below the finger.
    expect(element.dispatchEvent(new Event('touchend', { cancelable: true }))).toBe(false);
    element.dispatchEvent(new PointerEvent('click', { detail: 1, cancelable: true }));
    expect([events, clicks]).toEqual([['touch'], 0]);
    // A new press resets what the long press left behind, so the next `touchend` and click go
    // through.
    touch('down');
    touch('up');
    expect(element.dispatchEvent(new Event('touchend', { cancelable: true }))).toBe(true);
    element.dispatchEvent(new PointerEvent('click', { detail: 1, cancelable: true }));
    expect([events, clicks]).toEqual([['touch'], 1]);
  });

  it('stays open after a long press even if the pressed element was redrawn in the meantime', async () => {
    // The press starts on this inner element, which gets its own `touchend` listener. Once it is
    // removed, its events no longer pass through the button.
    const part = element.appendChild(document.createElement('span'));
    const touchInit = { pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true };
    part.dispatchEvent(new PointerEvent('pointerdown', touchInit));
    await pause(550);
    part.remove();
    // By default, the browser would click next to the menu, and close it.
    expect(part.dispatchEvent(new Event('touchend', { cancelable: true }))).toBe(false);
    touch('up');
  });

  it('is requested only on the innermost element with a context menu', async () => {
    const outside: MenuGesture[] = [];
    const endOutside = startDetectContextMenuGesture(page.host, (_, gesture) => outside.push(gesture));
    await userEvent.click(element, { button: 'right' });
    // Both detections time the same press and report the same `pointerdown` event. The inner one
    // comes first and prevents its default, so the outer one skips it.
    touch('down');
    await pause(550);
    touch('up');
    expect([events, outside]).toEqual([['mouse', 'touch'], []]);
    end();
    await userEvent.click(element, { button: 'right' });
    expect(outside).toEqual(['mouse']);
    endOutside();
  });
});
