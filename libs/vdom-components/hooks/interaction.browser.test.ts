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

interface At {
  readonly time?: number;
  readonly x?: number;
  readonly y?: number;
  readonly id?: number;
  readonly button?: number;
}

function pointer(type: string, { time = 0, x = 0, y = 0, id = 1, button = 0 }: At = {}): PointerEvent {
  const place = { clientX: x, clientY: y };
  const event = new PointerEvent(`pointer${type}`, { ...place, pointerId: id, button, pointerType: 'mouse' });
  Object.defineProperty(event, 'timeStamp', { value: time });
  return event;
}

test.each<[PressOptions | undefined, readonly string[]]>([
  [undefined, ['click', ' ']],
  [{ isDisabled: false }, ['click', ' ', 'Enter']],
  [{ isSuppressDup: true }, ['click', ' ']],
  [{ isDisabled: true }, []],
])('a press with the options %j answers %j', (options, expected) => {
  const pressed: string[] = [];
  const onPress = (event: MouseEvent | KeyboardEvent) =>
    void pressed.push(event instanceof KeyboardEvent ? event.key : event.type);
  page.show(() => usePress(onPress, options).pressProps);
  const keys = [key(' '), key('Enter'), key('a')];
  page.send(new MouseEvent('click'), ...keys);
  expect(pressed).toEqual(expected);
  // Else a page scrolls on Space.
  expect(keys.map((event) => event.defaultPrevented)).toEqual(
    [' ', 'Enter', 'a'].map((name) => expected.includes(name)),
  );
});

test('a tap does not count as hovering, and the next mouse does', () => {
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

test('a press goes on when the mouse comes back with its button still down', () => {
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

test('what is disabled while it is pressed is no longer pressed when it can be used again', () => {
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

test('the focus may move inside without a word', () => {
  const told: string[] = [];
  page.show(() => {
    const tell = (event: FocusEvent) => void told.push(event.type);
    return useFocusWithin({ onFocusWithin: tell, onBlurWithin: tell }).focusProps;
  });
  const inner = page.button.appendChild(document.createElement('i'));
  const move = (type: string, relatedTarget: Element | null = null) =>
    page.send(new FocusEvent(type, { bubbles: true, relatedTarget }));
  move('focusin');
  move('focusout', inner);
  move('focusin');
  expect(told).toEqual(['focusin']);
  move('focusout', document.body);
  move('focusin');
  move('focusout');
  expect(told).toEqual(['focusin', 'focusout', 'focusin', 'focusout']);
});

test.each<[string, readonly PointerEvent[], readonly string[]]>([
  ['held 250 ms', [pointer('down'), pointer('up', { time: 250 })], ['tap']],
  ['held 251 ms', [pointer('down'), pointer('up', { time: 251 })], ['long press']],
  ['by the right button', [pointer('down', { button: 2 }), pointer('up')], []],
  ['that leaves', [pointer('down'), pointer('leave'), pointer('up')], []],
  ['of two fingers', [pointer('down'), pointer('down', { id: 2 }), pointer('up'), pointer('up', { id: 2 })], []],
  ['after one that got lost', [pointer('down'), pointer('down', { time: 900 }), pointer('up', { time: 950 })], ['tap']],
])('a press %s', (_, events, expected) => {
  const heard: string[] = [];
  let taps = true;
  const draw = page.show(() => {
    const { tapProps } = useTap(() => void heard.push('tap'), { isDisabled: !taps });
    const { longPressProps } = useLongPress(() => void heard.push('long press'), { isDisabled: taps });
    return { ...tapProps, ...longPressProps };
  });
  page.send(...events);
  taps = false;
  draw();
  page.send(...events);
  expect(heard).toEqual(expected);
});

test.each<[At, string | undefined]>([
  [{ x: -40, y: 60, time: 200 }, 'down'],
  [{ x: -40, y: 30, time: 200 }, 'left'],
  [{ x: 40, y: -30, time: 200 }, 'right'],
  [{ x: 0, y: -11, time: 200 }, 'up'],
  [{ x: 10, y: 10, time: 200 }, undefined],
  [{ x: -40, time: 300 }, undefined],
])('a swipe by %j goes %s', (end, expected) => {
  let heard: string | undefined;
  page.show(
    () =>
      useSwipe(({ direction }) => {
        heard = direction;
      }).swipeProps,
  );
  page.send(pointer('down'), pointer('up', end));
  expect(heard).toBe(expected);
});

test.each<[At, readonly string[]]>([
  [{ x: 200, time: 400 }, ['start', 'move']],
  [{ x: 60, time: 600 }, ['start', 'move', 'end']],
  [{ x: 50, y: 50, time: 600 }, ['start', 'move']],
])('a pan to %j tells %j', (end, expected) => {
  const heard: string[] = [];
  page.show(() => usePan(({ status }) => void heard.push(status)).panProps);
  page.send(pointer('down', { button: 2 }), pointer('move', end), pointer('move', { id: 7 }), pointer('up', end));
  expect(heard).toEqual(expected);
});

test('a press that ends outside is told once all that counts as inside is there', () => {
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
