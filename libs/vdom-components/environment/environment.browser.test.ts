/*
 * Renders components into the page to check which environment and which popup host reach them
 * through context. Small reader components push what they see into an array while rendering, so
 * the entries follow the rendering order. The tests share the document, so a change to it has to
 * be undone, while each test gets its own host element.
 */
import { createElement, render } from 'preact';
import { useContext } from 'preact/hooks';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import {
  type Environment,
  EnvironmentContext,
  EnvironmentProvider,
  LayerContext,
  LayerManager,
  RootEnvironmentProvider,
} from '../index.ts';
import { readUser } from './environment.ts';

let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  document.body.append(host);
});

afterEach(() => {
  // Unmounts the components first, so that their cleanup still runs with the host in the page.
  render(null, host);
  host.remove();
});

test('merges nested environments, but a root provider ignores the environments around it', () => {
  const seen: Environment[] = [];
  const Reader = () => {
    seen.push(useContext(EnvironmentContext));
    return null;
  };
  const outer = { user: { locale: 'de' }, translations: { texts: { x: 1, y: 1 } } };
  const inner = { theme: { scale: 'sm' }, translations: { texts: { y: 2, z: 2 }, more: { a: 1 } } };
  const root = createElement(RootEnvironmentProvider, { environment: {} }, createElement(Reader, null));
  const nested = createElement(EnvironmentProvider, { environment: inner }, createElement(Reader, null), root);
  render(createElement(RootEnvironmentProvider, { environment: outer }, nested), host);

  // The inner provider adds to the outer one down to single texts: y is replaced by 2, while x
  // stays 1.
  expect(seen[0]).toEqual({
    user: { locale: 'de', direction: 'ltr', forcedColors: 'none' },
    theme: { name: 'fernwick', colorScheme: 'light', scale: 'sm' },
    translations: { texts: { x: 1, y: 2, z: 2 }, more: { a: 1 } },
  });
  // Compares the root with the current environment of the page, which may have changed since it was first read.
  render(createElement(Reader, null), host);
  expect(seen[1]).toEqual({ ...seen[2], translations: {} });
});

test('a root uses the current text direction of its page', () => {
  const seen: string[] = [];
  const Reader = () => {
    seen.push(useContext(EnvironmentContext).user.direction);
    return null;
  };
  const root = () => createElement(RootEnvironmentProvider, { environment: {} }, createElement(Reader, null));
  render(root(), host);
  document.documentElement.dir = 'rtl';
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  // Unmounting makes the second root start anew. A direction read only once, when the module
  // loads, would give 'ltr' twice.
  render(null, host);
  render(root(), host);
  expect(seen).toEqual(['ltr', 'rtl']);
});

test.each([
  [{ lang: 'ar-EG', dir: 'rtl' }, 'ar-EG', 'rtl'],
  [{ dir: 'auto' }, 'en', 'ltr'],
])("reads the user's settings from a page with %j", (attributes, locale, direction) => {
  expect(readUser(Object.assign(document.createElement('html'), attributes))).toMatchObject({
    locale,
    direction,
  });
});

test('all layers of a tree share the outermost host', async () => {
  const hosts: (Element | undefined)[] = [];
  const Reader = () => {
    hosts.push(useContext(LayerContext).getHost?.());
    return null;
  };
  const nested = createElement(LayerManager, null, createElement(LayerManager, null, createElement(Reader, null)));
  render(nested, host);
  // Lets updates that were queued as microtasks during rendering run before the checks.
  await Promise.resolve();
  expect(host.querySelectorAll('#__kx_layerhost_container')).toHaveLength(1);
  expect(hosts.at(-1)).toBe(host.lastElementChild);

  const getHost = () => document.body;
  render(createElement(LayerContext.Provider, { value: { getHost } }, nested), host);
  expect(hosts.at(-1)).toBe(document.body);
  // With a host from the surrounding context, the layers add no container of their own, and the
  // reader renders nothing.
  expect(host.childElementCount).toBe(0);
});
