import { expect, test, vi } from 'vitest';
import {
  type PressOptions,
  useActionable,
  useActive,
  useFocusWithin,
  useHover,
  useLongPress,
  useOutsideClick,
  usePan,
  usePress,
  useSwipe,
  useTap,
} from './index.ts';
import { useProbe } from './probe.testing.ts';

const page = useProbe();
const key = (name: string) => new KeyboardEvent('keydown', { key: name, cancelable: true });

interface PointerState {
  readonly time?: number;
  readonly x?: number;
  readonly y?: number;
  readonly id?: number;
  readonly button?: number;
}

function pointer(type: string, { time = 0, x = 0, y = 0, id = 1, button = 0 }: PointerState = {}): PointerEvent {
  const coordinates = { clientX: x, clientY: y };
  const event = new PointerEvent(`pointer${type}`, { ...coordinates, pointerId: id, button, pointerType: 'mouse' });
  Object.defineProperty(event, 'timeStamp', { value: time });
  return event;
}

test.each<[PressOptions | undefined, readonly string[]]>([
  [undefined, ['click', ' ']],
  [{ isDisabled: false }, ['click', ' ', 'Enter']],
  [{ isSuppressDup: true }, ['click', ' ']],
  [{ isDisabled: true }, []],
])('usePress with the options %j handles %j', (options, expected) => {
  const pressed: string[] = [];
  const onPress = (event: MouseEvent | KeyboardEvent) =>
    void pressed.push(event instanceof KeyboardEvent ? event.key : event.type);
  page.show(() => usePress(onPress, options).pressProps);
  const keys = [key(' '), key('Enter'), key('a')];
  page.send(new MouseEvent('click'), ...keys);
  expect(pressed).toEqual(expected);
  // Otherwise, Space would also scroll the page.
  expect(keys.map((event) => event.defaultPrevented)).toEqual(
    [' ', 'Enter', 'a'].map((name) => expected.includes(name)),
  );
});

test('useHover ignores the mouse event that follows a tap, but not the next one', () => {
  const seen: boolean[] = [];
  page.show(() => {
    const { isHover, hoverProps } = useHover();
    seen.push(isHover);
    return hoverProps;
  });
  page.send(new Event('touchend'), new MouseEvent('mouseenter'));
  expect(seen).toEqual([false]);
  page.send(new MouseEvent('mouseenter'));
  page.send(new MouseEvent('mouseleave'));
  expect(seen).toEqual([false, true, false]);
});

test('useActive continues a press when the mouse returns with its button still down', () => {
  let isActive = false;
  page.show(() => {
    const { activeProps, ...state } = useActive();
    isActive = state.isActive;
    return activeProps;
  });
  const steps: readonly (readonly [type: string, buttons: number, isActive: boolean])[] = [
    ['mousedown', 2, false],
    ['mousedown', 1, true],
    ['mouseout', 1, false],
    ['mouseenter', 1, true],
    ['mouseup', 0, false],
    ['mouseenter', 1, false],
  ];
  for (const [type, buttons, expected] of steps) {
    page.send(new MouseEvent(type, { buttons }));
    expect(isActive, `${type} ${buttons}`).toBe(expected);
  }
});

test('useActionable ends a press when it is disabled, and does not resume it', () => {
  let isDisabled = false;
  let isActive = false;
  const draw = page.show(() => {
    const { actionableProps, ...state } = useActionable(() => {}, { isDisabled });
    isActive = state.isActive;
    return actionableProps;
  });
  page.send(new Event('touchstart'));
  expect(isActive).toBe(true);
  for (isDisabled of [true, false]) {
    draw();
    expect(isActive).toBe(false);
  }
});

test('useFocusWithin does not report focus changes inside the element', () => {
  const received: string[] = [];
  page.show(() => {
    const record = (event: FocusEvent) => void received.push(event.type);
    return useFocusWithin({ onFocusWithin: record, onBlurWithin: record }).focusProps;
  });
  const inner = page.button.appendChild(document.createElement('i'));
  const move = (type: string, relatedTarget: Element | null = null) =>
    page.send(new FocusEvent(type, { bubbles: true, relatedTarget }));
  move('focusin');
  move('focusout', inner);
  move('focusin');
  expect(received).toEqual(['focusin']);
  move('focusout', document.body);
  move('focusin');
  move('focusout');
  expect(received).toEqual(['focusin', 'focusout', 'focusin', 'focusout']);
});

test.each<[string, readonly PointerEvent[], readonly string[]]>([
  ['held for 250 ms', [pointer('down'), pointer('up', { time: 250 })], ['tap']],
  ['held for 251 ms', [pointer('down'), pointer('up', { time: 251 })], ['long press']],
  ['with the right button', [pointer('down', { button: 2 }), pointer('up')], []],
  ['leaving the element', [pointer('down'), pointer('leave'), pointer('up')], []],
  ['with two fingers', [pointer('down'), pointer('down', { id: 2 }), pointer('up'), pointer('up', { id: 2 })], []],
  [
    'after a press that was never released',
    [pointer('down'), pointer('down', { time: 900 }), pointer('up', { time: 950 })],
    ['tap'],
  ],
])('useTap and useLongPress distinguish presses: %s', (_, events, expected) => {
  const received: string[] = [];
  let detectsTaps = true;
  const draw = page.show(() => {
    const { tapProps } = useTap(() => void received.push('tap'), { isDisabled: !detectsTaps });
    const { longPressProps } = useLongPress(() => void received.push('long press'), { isDisabled: detectsTaps });
    return { ...tapProps, ...longPressProps };
  });
  page.send(...events);
  detectsTaps = false;
  draw();
  page.send(...events);
  expect(received).toEqual(expected);
});

test.each<[PointerState, string | undefined]>([
  [{ x: -40, y: 60, time: 200 }, 'down'],
  [{ x: -40, y: 30, time: 200 }, 'left'],
  [{ x: 40, y: -30, time: 200 }, 'right'],
  [{ x: 0, y: -11, time: 200 }, 'up'],
  [{ x: 10, y: 10, time: 200 }, undefined],
  [{ x: -40, time: 300 }, undefined],
])('useSwipe detects the direction of a movement by %j: %s', (end, expected) => {
  let received: string | undefined;
  page.show(
    () =>
      useSwipe(({ direction }) => {
        received = direction;
      }).swipeProps,
  );
  page.send(pointer('down'), pointer('up', end));
  expect(received).toBe(expected);
});

test.each<[PointerState, readonly string[]]>([
  [{ x: 200, time: 400 }, ['start', 'move']],
  [{ x: 60, time: 600 }, ['start', 'move', 'end']],
  [{ x: 50, y: 50, time: 600 }, ['start', 'move']],
])('usePan reports a movement to %j as %j', (end, expected) => {
  const received: string[] = [];
  page.show(() => usePan(({ status }) => void received.push(status)).panProps);
  page.send(pointer('down', { button: 2 }), pointer('move', end), pointer('move', { id: 7 }), pointer('up', end));
  expect(received).toEqual(expected);
});

test('useOutsideClick reports clicks that end outside, but only when all inner elements exist', () => {
  const handler = vi.fn();
  const inside = [{ current: page.host }, { current: null as Element | null }];
  let isDisabled = false;
  const draw = page.show(() => {
    useOutsideClick({ ref: inside, handler, isDisabled });
    return {};
  });
  const outside = document.body;
  const press = (from: Element, to: Element) => {
    from.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    to.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
    return handler.mock.calls.length;
  };
  expect(press(outside, outside)).toBe(0);
  // A popup gets its element after the rendering that opens it.
  const popup = document.createElement('div');
  for (const entry of inside) entry.current ??= popup;
  expect(press(page.button, page.button)).toBe(0);
  expect(press(page.button, outside)).toBe(1);
  expect(press(outside, popup)).toBe(1);
  isDisabled = true;
  draw();
  expect(press(outside, outside)).toBe(1);
});
