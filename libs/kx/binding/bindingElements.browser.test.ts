import { observable, observableArray } from 'kxs/kxobservable';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { HtmlUtils } from '../kernel/html.ts';
import { compileView } from './compileView.ts';

describe('Binding elements', () => {
  let host: HTMLElement;
  let end: () => void;

  beforeEach(() => {
    host = document.createElement('section');
    document.body.append(host);
  });

  afterEach(() => {
    end();
    host.remove();
  });

  function show(markup: string, data: object): void {
    const copy = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    end = copy.bind({ $data: data });
    host.append(copy.content);
  }

  it('show texts', () => {
    const name = observable('Kim');
    show(`<p><kx-bind-text value="[[greeting]]"></kx-bind-text>, <kx-bind-text value="[[name]]"></kx-bind-text>!</p>`, {
      greeting: 'Hello',
      name,
    });
    expect(host.textContent).toBe('Hello, Kim!');
    name.value = 'Lee';
    expect(host.textContent).toBe('Hello, Lee!');
  });

  it('show what holds', () => {
    const isOpen = observable(false);
    show(`<kx-bind-if test="[[isOpen]]"><b :title="[[name]]">Open</b></kx-bind-if>`, { isOpen, name: 'x' });
    expect(host.textContent).toBe('');
    isOpen.value = true;
    expect(host.innerHTML).toContain('<b title="x">Open</b>');
    isOpen.value = false;
    expect(host.textContent).toBe('');
  });

  it('repeat a template', () => {
    const items = observableArray(['a', 'b', 'c']);
    show(
      `<ul><kx-bind-for-each data="[[items]]"><template data-kx-as="row">
        <li><kx-bind-text value="[[row.index + row.data]]"></kx-bind-text></li>
      </template></kx-bind-for-each></ul>`,
      { items },
    );
    const texts = () => [...host.querySelectorAll('li')].map((row) => row.textContent);
    expect(texts()).toEqual(['0a', '1b', '2c']);
    const [first] = host.querySelectorAll('li');
    items.unshift('z');
    expect(texts()).toEqual(['0z', '1a', '2b', '3c']);
    expect(host.querySelectorAll('li')[1]).toBe(first);
    items.value = ['c', 'x', 'y', 'a', 'z'];
    expect(texts()).toEqual(['0c', '1x', '2y', '3a', '4z']);
    expect(host.querySelectorAll('li')[3]).toBe(first);
    items.value = [];
    expect(texts()).toEqual([]);
  });
});
