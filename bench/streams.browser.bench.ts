/*
 * Compares a stream list with the same rows built by hand, first drawing 500 rows at once, then
 * loading them in steps while scrolling. Both sides use the same class name for their items, so
 * one function can scroll either list and count its rows.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxbinding';
import { Context } from 'kxs/kxcontext';
import 'kxs/kxstreamlist';
import { measure } from './harness.ts';

const rows = Array.from({ length: 500 }, (_, id) => ({ id, name: `Call ${id}` }));
const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * The line break is inside the opening tag, so the template contains no whitespace text that would
 * be copied into each row.
 */
const template = `<template slot="itemTemplate" data-kx-as="row"
  ><b><kx-bind-text value="[[row.data.name]]"></kx-bind-text></b></template>`;

function showStream(scrollPolicy: 'loadAll' | 'loadMoreOnScroll'): HTMLElement {
  const list = document.createElement('kx-stream-list');
  list.dataset.kxBindingProvider = 'none';
  list.style.blockSize = '600px';
  list.innerHTML = template;
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(list, { data, scrollPolicy, scrollPolicyOptions: { fetchSize: 25, maxCount: rows.length } });
  document.body.append(list);
  return list;
}

/** Adds some rows by hand, with the minimum markup for this list. */
function appendByHand(list: HTMLElement, some: typeof rows): void {
  for (const { name } of some) {
    const [item, content, text] = ['div', 'div', 'b'].map((tag) => document.createElement(tag));
    if (!item || !content || !text) return;
    // `scrollOn` counts items by this class, so it must match the one that the stream list gives
    // its own items.
    Object.assign(item, { className: 'kx-stream-list-item', role: 'listitem' });
    content.className = 'kx-stream-list-content';
    text.append(name);
    content.append(text);
    item.append(content);
    list.append(item);
  }
}

/**
 * The fixed height with `overflow` makes the container scroll like the stream; without it, setting
 * `scrollTop` would have no effect.
 */
function makeContainer(): HTMLElement {
  const container = document.createElement('div');
  Object.assign(container.style, { blockSize: '600px', overflow: 'auto' });
  document.body.append(container);
  return container;
}

measure({
  name: 'collections/draw a stream of 500 rows',
  goal: 5,
  work: async () => {
    showStream('loadAll');
    await untilReady();
    await nextFrame();
  },
  baseline: async () => {
    appendByHand(makeContainer(), rows);
    await nextFrame();
  },
  prepare: () => document.body.replaceChildren(),
  cleanUp: () => document.body.replaceChildren(),
});

/** Scrolls to the end again and again, until all rows are loaded. */
async function scrollOn(list: HTMLElement): Promise<void> {
  const count = () => list.getElementsByClassName('kx-stream-list-item').length;
  // Ends when all 500 rows exist; there is no other way out, so a list that stops loading keeps it
  // running.
  while (count() < rows.length) {
    list.scrollTop = list.scrollHeight;
    // A `div` is the baseline and doesn't load by itself, so the next 25 rows are added here, as
    // many as the stream's `fetchSize`. From an empty container, that takes 20 frames.
    if (list.localName === 'div') appendByHand(list, rows.slice(count(), count() + 25));
    await nextFrame();
  }
}

measure({
  name: 'collections/scroll through a stream that loads more rows',
  goal: 1.3,
  prepare: async (side) => {
    const list = side === 'work' ? showStream('loadMoreOnScroll') : makeContainer();
    await untilReady();
    return list;
  },
  work: scrollOn,
  baseline: scrollOn,
  cleanUp: (list) => list.remove(),
});
