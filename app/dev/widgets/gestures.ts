/*
 * Logs the gestures that two tiles recognize, to try them with different pointers. The first tile
 * reports taps, presses, swipes and pans, the second one clicks and requests for a context menu.
 * Both write to the same list through `addEntry`.
 */
import { attachGestures, RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { startDetectContextMenuGesture } from 'kxs/kxgestureutils';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './gestures.css';

const gestureTypes = ['tap', 'press', 'swipe', 'panstart', 'panmove', 'panend'];

export const piece: Piece = {
  title: 'Gestures',
  render(host) {
    const log = make('ol', { className: 'workbench-log', ariaLive: 'polite' });
    const addEntry = (text: string) => {
      log.prepend(make('li', {}, text));
      // New entries are put first, so the last one is the oldest. The 13th entry pushes out the
      // first.
      while (log.childElementCount > 12) log.lastElementChild?.remove();
    };
    const pad = (title: string, hint: string) => {
      const tile = make(
        'button',
        { type: 'button', className: 'workbench-tile workbench-pad' },
        title,
        make('small', {}, hint),
      );
      host.append(tile);
      return tile;
    };

    const gestures = pad('Tap, hold, swipe or drag', 'With a finger, a pen or the mouse');
    attachGestures(gestures, { tap: true, press: 500, swipe: 'any', pan: 'any' });
    for (const type of gestureTypes) {
      gestures.addEventListener(type, (event) => {
        // Narrows the type, and skips other events of the same name, which have no `gesture`.
        if (!(event instanceof RecognizedGestureEvent)) return;
        const { direction, distance, pointerType } = event.gesture;
        // Movements below 1 px are left out, with their direction: "tap, touch". A distance of
        // 84.6 to the left gives "swipe, touch, left, 85 px".
        addEntry(`${type}, ${pointerType}${distance < 1 ? '' : `, ${direction}, ${Math.round(distance)} px`}`);
      });
    }

    const menu = pad('Open the context menu', 'With a right-click, a long press, or the menu key');
    menu.addEventListener('click', () => addEntry('click'));
    const stopDetecting = startDetectContextMenuGesture(menu, (event, gesture) => {
      event.preventDefault();
      addEntry(`context menu, ${gesture}`);
    });

    host.append(log);
    // The workbench calls this before it opens the next piece, which ends the detection.
    return stopDetecting;
  },
};
