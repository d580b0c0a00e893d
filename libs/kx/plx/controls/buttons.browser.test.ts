/*
 * Tests the buttons in a real drawing by sending them DOM events and reading what they show: the
 * alpha of their pictures, their CSS classes or their number of children. Events are sent to a
 * child of the button and reach it by bubbling, as they would from a pointer. The touch setting
 * has to be chosen before a button is created, because a button reads it once. The tests of
 * transient buttons send events to the SVG document and the host instead.
 */
import { afterEach, expect, it, vi } from 'vitest';
import {
  Agent,
  Button,
  type ButtonCallback,
  type Container,
  IconButton,
  Matrix,
  Rect,
  KeyboardEvent as ToolkitKeyboardEvent,
  TransientButton,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

// Runs after failed tests too, so neither a button nor fake timers can leak into the next test.
afterEach(() => {
  drawing.context.getStage().destroy();
  vi.useRealTimers();
});

const icon = { style: { character: 'x', transform: new Matrix() }, size: 24 };
const states = ['up', 'over', 'down', 'disabled', 'overDown'] as const;

function addButton(callback?: ButtonCallback) {
  const pictures = new Map(states.map((state) => [state, new Rect(drawing.context, 0, 0, 20, 20)]));
  const button = new Button(drawing.context, Object.fromEntries(pictures), { callback });
  drawing.context.getStage().addChild(button);
  // Joins the names of all visible pictures, so a comparison with a single name also proves that
  // the others are hidden.
  const getVisibleStates = () => states.filter((state) => pictures.get(state)?.getAlpha() === 1).join();
  return { button, getVisibleStates };
}

/**
 * Returns the event so that tests can check whether its default action was prevented, which
 * requires a cancelable event.
 */
function send(button: Container, type: string): Event {
  const event = new (type.startsWith('touch') ? TouchEvent : MouseEvent)(type, { bubbles: true, cancelable: true });
  button.getElem().firstElementChild?.dispatchEvent(event);
  return event;
}

// The toggle row for the mouse, traced: the first click toggles the button under the pointer
// (overDown), leaving it shows "down", and the second click releases it while the pointer is still
// there (over). By touch, a lifted finger isn't over the button, so "over" doesn't follow the
// release.
it.each<[string, boolean, boolean, string, string]>([
  ['plain', false, false, 'mouseover mousedown mouseup click mouseout', 'over down over over up'],
  ['plain', false, true, 'touchstart mouseover mousedown mouseup', 'up over down up'],
  ['toggle', true, false, 'mouseover click mouseout mouseover click', 'over overDown down overDown over'],
  ['toggle', true, true, 'touchstart touchstart click', 'down up down'],
])(
  'shows one state of a %s button at a time, with toggle %s and touch %s',
  (_kind, isToggle, isByTouch, events, expected) => {
    Agent.setTouchDevice(isByTouch);
    const { button, getVisibleStates } = addButton();
    button.setToggleEnabled(isToggle);
    expect(getVisibleStates()).toBe('up');
    const statesAfterEvents = events.split(' ').map((type) => {
      send(button, type);
      return getVisibleStates();
    });
    expect(statesAfterEvents.join(' ')).toBe(expected);
    button.setEnabled(false);
    // Disabling has removed the listeners, so this event has no effect.
    send(button, 'mouseover');
    expect(getVisibleStates()).toBe('disabled');
    const other = new Rect(drawing.context);
    // The new picture belongs to the current state and has to be visible without another event.
    button.setDisabledState(other);
    expect(other.getAlpha()).toBe(1);
  },
);

it('calls back for clicks and for keys that press buttons, and stops these events', () => {
  const callback = vi.fn<ButtonCallback>();
  const { button } = addButton(callback);
  const onStage = vi.fn();
  for (const type of ['click', 'dblclick']) drawing.context.getStage().addEvtListener(type, onStage);
  // `OnClick` calls `preventDefault` itself only for toggle buttons. For this one, the default is
  // prevented when the toolkit's event stops its propagation.
  expect(send(button, 'click').defaultPrevented).toBe(true);
  send(button, 'dblclick');
  // The double click is stopped but doesn't call back, because its two clicks already count as
  // presses.
  expect(callback.mock.calls).toEqual([[expect.objectContaining({ type: 'click' }), button]]);
  expect(onStage).not.toHaveBeenCalled();
  const press = (keyCode: number) => {
    const event = new KeyboardEvent('keydown', { keyCode, cancelable: true });
    button.handleKeyboardEvent(new ToolkitKeyboardEvent(event));
    return event.defaultPrevented;
  };
  // Enter and Space press the button. Tab (9) has to keep its default action, or the focus
  // couldn't move on.
  expect([13, 32, 9].map(press)).toEqual([true, true, false]);
  // One click and two keys.
  expect(callback).toHaveBeenCalledTimes(3);
});

it('shows a ring around a button with the keyboard focus', () => {
  const { button } = addButton();
  const count = button.getNumChildren();
  button.showKeyboardFocusEffect();
  // The effect adds one child, which has to be gone again after hiding.
  expect([button.isShowingKeyboardFocusEffect(), button.getNumChildren()]).toEqual([true, count + 1]);
  button.hideKeyboardFocusEffect();
  expect([button.isShowingKeyboardFocusEffect(), button.getNumChildren()]).toEqual([false, count]);
});

it('sets the classes of an icon button according to its state', () => {
  const button = new IconButton(drawing.context, 'outlined', icon);
  const className = () => button.getClassName();
  expect(className()).toBe('kx-plx-button-outlined');
  button.setToggleEnabled(true);
  expect(className()).toBe('kx-plx-button-outlined kx-unselected');
  send(button, 'mouseover');
  send(button, 'mousedown');
  // Toggling from code leaves the pointer flags alone, so the hover and active classes stay.
  button.setToggled(true);
  expect(className()).toBe('kx-plx-button-outlined kx-selected kx-hover kx-active');
  // The button is still toggled internally, but neither selection class may appear once toggling
  // is off.
  button.setToggleEnabled(false);
  button.setEnabled(false);
  send(button, 'mouseover');
  expect(className()).toBe('kx-plx-button-outlined kx-disabled');
});

it('shows a transient button while the pointer is over the drawing or the drawing has the focus', () => {
  vi.useFakeTimers();
  const button = new TransientButton(drawing.context, icon.style, icon.size);
  drawing.context.getStage().addChild(button);
  const isShown = () => button.getAlpha() === 1;
  const dispatchPointer = (type: string) => drawing.context.getSvgDocument().dispatchEvent(new PointerEvent(type));
  expect(isShown()).toBe(false);
  dispatchPointer('pointerover');
  dispatchPointer('pointerout');
  vi.advanceTimersByTime(9);
  // The pointer returns 9 milliseconds after it left. If the button is still visible 20
  // milliseconds later, the pending hiding was canceled.
  dispatchPointer('pointerover');
  vi.advanceTimersByTime(20);
  expect(isShown()).toBe(true);
  drawing.host.dispatchEvent(new FocusEvent('focusin'));
  dispatchPointer('pointerout');
  vi.advanceTimersByTime(10);
  expect(isShown()).toBe(true);
  // The pointer is already gone, so losing the focus hides the button without a further delay.
  drawing.host.dispatchEvent(new FocusEvent('focusout'));
  expect(isShown()).toBe(false);
  dispatchPointer('pointerover');
  dispatchPointer('pointerout');
  button.destroy();
  // Destroying the button has to cancel the hiding that the last `pointerout` scheduled.
  expect(vi.getTimerCount()).toBe(0);
});

it.each([true, false])(
  'hides a transient button on touch, and shows it again after a key press (phone: %j)',
  (isPhone) => {
    Agent.setTouchDevice(isPhone);
    const button = new TransientButton(drawing.context, icon.style, icon.size);
    drawing.context.getStage().addChild(button);
    // The events bubble, so listeners on elements around the SVG document receive them as well.
    const byFinger = { pointerType: 'touch', bubbles: true };
    const events = [
      new PointerEvent('pointerover', byFinger),
      new PointerEvent('pointerdown', byFinger),
      new FocusEvent('focusin', { bubbles: true }),
      new KeyboardEvent('keydown', { bubbles: true }),
    ];
    const isShownAfterEvents = events.map((event) => {
      drawing.context.getSvgDocument().dispatchEvent(event);
      return button.getAlpha() === 1;
    });
    // The focus that follows a touch must not show the button. A key press does.
    expect(isShownAfterEvents).toEqual([false, false, false, true]);
  },
);
