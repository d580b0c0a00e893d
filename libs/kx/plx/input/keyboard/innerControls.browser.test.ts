import { afterEach, expect, it, vi } from 'vitest';
import { InnerControls, KeyboardEvent as ToolkitKeyboardEvent } from '../../../ids/kxplx-toolkit.ts';

const content = document.createElement('div');

afterEach(() => {
  content.remove();
  content.replaceChildren();
  vi.useRealTimers();
});

it('cycles Tab through the controls of the item that the user has entered, until the user leaves it', () => {
  vi.useFakeTimers();
  document.body.append(content);
  const [one, other, empty] = ['one', 'other', 'empty'].map(() => content.appendChild(document.createElement('div')));
  const [call, mail, book] = [one, one, other].map((item) => {
    const button = document.createElement('button');
    item?.append(button);
    return button;
  });
  const getTabIndexes = () => [call, mail, book].map((button) => button?.tabIndex);
  const onLeave = vi.fn();
  const controls = new InnerControls(content, onLeave);
  const press = (shiftKey = false) => {
    const native = new KeyboardEvent('keydown', { key: 'Tab', keyCode: 9, shiftKey, cancelable: true });
    return [controls.handleTab(new ToolkitKeyboardEvent(native)), native.defaultPrevented];
  };
  controls.disable();
  expect([getTabIndexes(), press()]).toEqual([
    [-1, -1, -1],
    [false, false],
  ]);
  expect(controls.enter(empty ?? content)).toBe(false);
  expect(controls.enter(one ?? content)).toBe(true);
  expect([getTabIndexes(), document.activeElement]).toEqual([[0, 0, -1], call]);
  expect(press()).toEqual([true, false]);
  expect([press(true), document.activeElement]).toEqual([[true, true], mail]);
  expect([press(), document.activeElement]).toEqual([[true, true], call]);
  vi.advanceTimersByTime(100);
  expect(controls.isActive()).toBe(true);
  call?.blur();
  expect(controls.isActive()).toBe(true);
  vi.advanceTimersByTime(100);
  expect([controls.isActive(), getTabIndexes(), onLeave.mock.calls.length]).toEqual([false, [-1, -1, -1], 1]);
});
