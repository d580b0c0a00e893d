/*
 * Checks that a wrapped component gets the rows of a data provider as a plain property, and that
 * it keeps up with changes of the rows, the provider and the other properties. The inner component
 * prints what it receives, so the test can compare the text of the host element. Rows arrive
 * asynchronously, which is why the test waits for the text after rendering.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { DataProvider } from 'kxs/kxdataprovider';
import { type HandlerItem, withDataProvider } from 'kxs/kxdataproviderhandler';
import { observableArray } from 'kxs/kxobservable';
import { createElement as h, render } from 'preact';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

interface NamesProps {
  readonly title: string;
  readonly rows: readonly HandlerItem[];
}

/**
 * Prints the names of leftover properties too, so the exact comparisons fail if data or
 * addBusyState reaches the inner component.
 */
const Names = ({ title, rows, ...others }: NamesProps) =>
  h('p', null, [title, ...rows.map(({ data }) => data), ...Object.keys(others)].join(' '));
const NamesWithProvider = withDataProvider(Names, 'rows');

let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  document.body.append(host);
});

afterEach(() => {
  // Unmounts the component first, so that it can destroy its handler.
  render(null, host);
  host.remove();
});

it('a component shows the rows of its provider, until those of a new provider have arrived', async () => {
  const show = (data: DataProvider, title: string) =>
    render(h(NamesWithProvider, { data, title, addBusyState: () => () => {} }), host);
  const waitForText = (text: string) => vi.waitFor(() => expect(host.textContent).toBe(text));
  const rows = observableArray(['Aoife']);
  const provider = new ArrayDataProvider(rows);
  const fetches = vi.spyOn(provider, 'fetchFirst');

  show(provider, 'Visits');
  expect(host.textContent).toBe('Visits');
  await waitForText('Visits Aoife');
  rows.push('Niamh');
  await waitForText('Visits Aoife Niamh');
  show(provider, 'Calls');
  await waitForText('Calls Aoife Niamh');
  // Neither the added row nor the new title has caused another fetch.
  expect(fetches).toHaveBeenCalledTimes(1);

  show(new ArrayDataProvider(['Sean']), 'Calls');
  // The wrapper lets go of the old provider at once, but its state holds the old rows until the
  // new handler reports its own.
  expect([host.textContent, rows.isFollowed]).toEqual(['Calls Aoife Niamh', false]);
  await waitForText('Calls Sean');
  show(provider, 'Calls');
  await waitForText('Calls Aoife Niamh');
  render(null, host);
  expect(rows.isFollowed).toBe(false);
});

// The displayName wins, then the function's name, then a fixed word. An arrow function directly
// inside an array has an empty name, so the last case reaches the fixed word.
it.each([
  [Names, 'Names'],
  [Object.assign(() => null, { displayName: 'List of names' }), 'List of names'],
  [() => null, 'Component'],
])('the display name contains the name of the inner component', (component, name) => {
  expect(withDataProvider(component, 'rows').displayName).toBe(`WithDataProvider(${name})`);
});
