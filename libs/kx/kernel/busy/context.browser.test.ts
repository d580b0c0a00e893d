/*
 * Checks which context a node belongs to, and that waiting on an outer context also covers busy
 * states in contexts nested in it. The tests share one host element, which `render` fills and
 * attaches, and which is detached after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { Context } from '../../ids/kxcontext.ts';

const host = document.createElement('div');

afterEach(() => host.remove());

function render(markup: string): void {
  host.innerHTML = markup;
  document.body.append(host);
}

function find(selector: string): Element {
  const found = host.querySelector(selector);
  if (!found) throw new Error(`No element matches ${selector}`);
  return found;
}

test('a node belongs to the nearest element with a context, or to the page', () => {
  render('<ul data-kx-context><li data-kx-context class="item"><b>text</b></li><li></li></ul>');
  const item = Context.getContext(find('.item'));
  expect(Context.getContext(find('b').firstChild)).toBe(item);
  // The second `li` lacks the attribute, so the search climbs to the `ul`.
  expect(Context.getContext(find('li:last-child'))).toBe(Context.getContext(find('ul')));
  expect(item).not.toBe(Context.getContext(find('ul')));
  expect(Context.getContext(host)).toBe(Context.getPageContext());
});

test('waiting for the page includes waiting for all parts of it', async () => {
  render('<ul id="cards" data-kx-context><li class="card new" data-kx-context></li></ul>');
  const end = Context.getContext(find('li')).getBusyContext().addBusyState({ description: 'sliding in' });
  const page = Context.getPageContext().getBusyContext();
  const list = Context.getContext(find('ul')).getBusyContext();
  // The host has no id or class, so its name is just `DIV`. The `li` has no id either, so its name
  // combines node name, attribute and classes.
  await expect(page.whenReady(20)).rejects.toThrow(
    'DIV > #cards is waiting for: #cards > LI[data-kx-context].card.new is waiting for: sliding in',
  );
  end();
  await expect(list.whenReady(1000)).resolves.toBe(true);
  await expect(page.whenReady(1000)).resolves.toBe(true);
  expect(page.isReady()).toBe(true);
});
