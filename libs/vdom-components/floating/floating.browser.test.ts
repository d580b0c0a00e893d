/*
 * Tests layers, floating elements and modals in a real browser, where layout and event bubbling
 * are real. `show` renders its children under one LayerManager into the current test's host, and
 * calling it again updates the same tree instead of starting a new one. Layers and positions may
 * appear only after it returns, so the tests wait for them.
 */
import { createElement, createRef, render } from 'preact';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Layer, LayerManager } from '../layer/index.ts';
import { Floating, Modal } from './index.ts';

let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  document.body.append(host);
});

afterEach(() => {
  // Unmounts the components before their host leaves the page, so that their cleanups run.
  render(null, host);
  host.remove();
});

const show = (...children: readonly Parameters<typeof createElement>[2][]) =>
  render(createElement(LayerManager, null, ...children), host);
const layers = () => [...(host.querySelector('#__kx_layerhost_container')?.children ?? [])];

it('shows layers in the order in which they opened, and removes each one separately', async () => {
  const first = createElement(Layer, { key: 1 }, 'first');
  const second = createElement(Layer, { key: 2 }, 'second');
  show(null, second);
  await vi.waitFor(() => expect(layers()).toHaveLength(1));
  // The first layer now comes earlier in the tree but opens later, so it's expected last.
  show(first, second);
  await vi.waitFor(() => expect(layers().map(({ textContent }) => textContent)).toEqual(['second', 'first']));
  show(first, null);
  await vi.waitFor(() => expect(layers().map(({ textContent }) => textContent)).toEqual(['first']));
});

it('a floating element appears beside a point, and reports clicks outside', async () => {
  const onClickOutside = vi.fn();
  const ref = createRef<HTMLDivElement>();
  const offsetValue = { mainAxis: 4, crossAxis: 0 };
  const props = { ref, anchorRef: { current: { x: 120, y: 100 } }, placement: 'bottom-start', offsetValue } as const;
  show(createElement(Layer, null, createElement(Floating, { ...props, onClickOutside }, 'Hint')));
  // The point acts as a box without a size, so its bottom edge is at 100, and the offset of 4
  // gives 104.
  await vi.waitFor(() => expect(ref.current?.getBoundingClientRect()).toMatchObject({ x: 120, y: 104 }));
  if (ref.current) await userEvent.click(ref.current);
  expect(onClickOutside).not.toHaveBeenCalled();
  host.append('Elsewhere');
  await userEvent.click(host);
  expect(onClickOutside).toHaveBeenCalledOnce();
});

it('a modal reports a click on its backdrop only if it also started there', async () => {
  const onBackdropClick = vi.fn();
  const onClick = vi.fn();
  // Counts clicks that get past the modal.
  document.body.addEventListener('click', onClick, { once: true });
  show(createElement(Modal, { isOpen: true, onBackdropClick }, createElement('button', { type: 'button' }, 'Inside')));
  await vi.waitFor(() => expect(document.querySelector('.kx-modal-container')).not.toBeNull());
  const [backdrop, inside] = ['.kx-modal-container', '.kx-modal-container button'].map((selector) =>
    document.querySelector(selector),
  );
  const press = (from: Element | null | undefined, to: Element | null | undefined) => {
    from?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    to?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  };
  press(backdrop, backdrop);
  expect([onBackdropClick.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 0]);
  // Clicks the backdrop after a press that started inside, which must neither close anything nor
  // reach the body. Only the next click, on the button, bubbles up to it.
  press(inside, backdrop);
  press(inside, inside);
  expect([onBackdropClick.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 1]);
});
