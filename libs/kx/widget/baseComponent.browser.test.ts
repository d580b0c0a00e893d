/*
 * Runs the widget base class in a real page: how options are merged, written and reported, how
 * texts are found, and what remains of a widget after it ends or fails to start. `Box` logs its
 * life cycle in `steps`, and `WideBox` extends it so that names, defaults and texts of two classes
 * come into play. Defaults and texts are shared by the whole page, so tests put functions into
 * `ends`, and `afterEach` calls them to undo the changes.
 */
import {
  BaseComponent,
  type BaseOptions,
  createDynamicPropertyGetter,
  createWidget,
  getWidget,
  getWidgets,
  removeNode,
  setDefaultOptions,
} from 'kxs/kxcomponentcore';
import { DomUtils } from 'kxs/kxdomutils';
import { useTestPage } from 'kxs/kxtestpage';
import { Translations } from 'kxs/kxtranslation';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

interface BoxOptions extends BaseOptions {
  size?: number;
  space?: { a?: number; b?: number } | string | null;
  texts?: { hint?: string; place?: string };
  close?: () => boolean;
}

class Box extends BaseComponent<BoxOptions> {
  /**
   * The wide types `string` and `object` let `WideBox` override both fields. With an inferred
   * literal type, its different name would be a type error.
   */
  static override readonly widgetName: string = 'kxTestBox';
  static override readonly defaults: object = { size: 3 };
  /** Initialized by the class itself, so it's undefined until the base constructor has ended. */
  readonly steps: string[] = [];

  close(cause: Event): boolean {
    return this._trigger('close', cause, { reason: 'done' });
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.steps.push('create');
  }

  /**
   * The base method has to come first: after a release it drops the aborted signal, and a listener
   * added with an aborted signal is never registered.
   */
  protected override _SetupResources(): void {
    super._SetupResources();
    this.steps.push('setup');
    window.addEventListener('test-ping', () => this.steps.push('ping'), { signal: this.resources });
  }

  override _NotifyDetached(): void {
    super._NotifyDetached();
    this.steps.push('detached');
  }
}

class WideBox extends Box {
  static override readonly widgetName: string = 'kxTestWideBox';
  static override readonly defaults: object = { size: 9 };
}

const page = useTestPage();
let element: HTMLElement;
const ends: (() => void)[] = [];
const setDefaults = (defaults: Parameters<typeof setDefaultOptions>[0]) => ends.push(setDefaultOptions(defaults));

beforeEach(async () => {
  element = await page.show('<div></div>');
});

afterEach(() => {
  // `splice(0)` empties the list before the calls, so no function runs again after a later test.
  for (const end of ends.splice(0)) end();
});

describe('the options of a widget', () => {
  // `default` gives `{ a: 1, b: 7 }`, and `kxTestBox`, the widget's base class, changes `b` to 2.
  // A given record is merged on top, so `{ b: 3 }` leads to `{ a: 1, b: 3 }`. A string or null
  // isn't merged but replaces the defaults.
  it.each([
    [{ b: 3 }, { a: 1, b: 3 }],
    [undefined, { a: 1, b: 2 }],
    ['wide', 'wide'],
    [null, null],
  ])("are merged from the application's defaults and the given options: %o", (space, expected) => {
    setDefaults({ default: { space: { a: 1, b: 7 }, size: 4 }, kxTestBox: { space: { b: 2 } } });
    const options = space === undefined ? {} : { space };
    expect(createWidget(WideBox, element, options).option('space')).toEqual(expected);
  });

  it("follow a default that depends on the widget's container", () => {
    setDefaults({
      kxTestBox: { size: createDynamicPropertyGetter(({ containers }) => (containers.includes('kxTable') ? 1 : 2)) },
    });
    const box = createWidget(Box, element, {});
    expect(box.option('size')).toBe(2);
    // The widget keeps the context of the callback once it is computed. It still lacks `kxTable`,
    // so the size stays 2 until `refresh` discards the context, and then becomes 1.
    element.dataset.kxContainer = 'kxTable';
    expect(box.option('size')).toBe(2);
    box.refresh();
    expect(box.option('size')).toBe(1);
    box.option('size', 8);
    expect(box.option('size')).toBe(8);
  });

  it('are read and written by path, and are null if they are missing', () => {
    const box = createWidget(Box, element, { space: 'wide' });
    expect([box.option('size'), box.option('texts'), box.option('texts.hint')]).toEqual([3, null, null]);
    // A string has no members, so this write replaces 'wide' by a record. The missing `texts` is
    // created in the same way.
    box.option('space.a', 1);
    box.option('texts.hint', 'Hello');
    expect(box.option()).toMatchObject({ size: 3, space: { a: 1 }, texts: { hint: 'Hello' } });
  });

  it('fire an event only if they change', () => {
    const events: unknown[] = [];
    const listener = (event: Event) => events.push(event instanceof CustomEvent && event.detail);
    element.addEventListener('kxoptionchange', listener);
    const texts = { hint: 'one', place: 'top' };
    const box = createWidget(Box, element, { texts, optionChange: (_event, { option }) => events.push(option) });
    // Neither value differs from the stored one: 3 is the default of the class, and `texts` is the
    // same object.
    box.option({ size: 3, texts });
    // Stores 4 silently, which is why the later write of 4 reports 4 as the previous value too.
    box.option('size', 4, { _context: { skipEvent: true } });
    expect(events).toEqual([]);
    const originalEvent = new Event('click');
    // `extraData` adds `by` to the event's detail, but its `value` loses against the real one.
    box.option('texts.hint', 'two', { _context: { originalEvent, extraData: { by: 'test', value: 'lost' } } });
    // The size is 4 already, so `changed` is what makes this write fire an event.
    box.option('size', 4, { changed: true, _context: { internalSet: true } });
    // Each change yields two entries: the listener on the element runs first, then the
    // `optionChange` callback.
    expect(events).toEqual([
      {
        by: 'test',
        option: 'texts',
        value: { hint: 'two', place: 'top' },
        previousValue: texts,
        subproperty: { path: 'texts.hint', value: 'two', previousValue: 'one' },
        updatedFrom: 'external',
        optionMetadata: { writeback: 'shouldWrite' },
        originalEvent,
      },
      'texts',
      {
        option: 'size',
        value: 4,
        previousValue: 4,
        updatedFrom: 'internal',
        optionMetadata: { writeback: 'shouldNotWrite' },
      },
      'size',
    ]);
  });
});

it('lets a widget continue after an event unless a listener or a callback cancels the event', () => {
  let answer = true;
  const box = createWidget(Box, element, { close: () => answer });
  const cause = new Event('click', { cancelable: true });
  expect(box.close(cause)).toBe(true);
  // A callback cancels by returning false, a listener by preventing the default of `kxclose`.
  answer = false;
  expect(box.close(cause)).toBe(false);
  answer = true;
  element.addEventListener('kxclose', (event) => event.preventDefault());
  expect(box.close(cause)).toBe(false);
  // Cancelling the widget's own event leaves the click that caused it untouched.
  expect(cause.defaultPrevented).toBe(false);
});

it("provides the texts of a widget's class and base classes, and those of the application", () => {
  // Texts are layered from base class to subclass, with the `translations` option on top. `wide`
  // is therefore 'wide' and not 'narrow', while `labels` combines `open` from the bundle with
  // `more` from the option.
  Translations.setBundle({
    'kx-kxTestBox': { close: 'Close {0}', labels: { open: 'Open {name}' }, wide: 'narrow' },
    'kx-kxTestWideBox': { wide: 'wide' },
  });
  ends.push(() => Translations.setBundle(undefined));
  const box = createWidget(WideBox, element, { translations: { labels: { more: 'More' } } });
  // A single plain value such as 'it' fills `{0}`, a record fills placeholders by name, and a key
  // without a text is returned itself.
  expect([
    box.getTranslatedString('close', 'it'),
    box.getTranslatedString('labels.open', { name: 'all' }),
    box.getTranslatedString('labels.more'),
    box.getTranslatedString('wide'),
    box.getTranslatedString('missing'),
  ]).toEqual(['Close it', 'Open all', 'More', 'wide', 'missing']);
});

describe('a plain widget', () => {
  it('leaves no traces when it is destroyed', () => {
    const box = createWidget(Box, element, {});
    expect(getWidget(element, Box)).toBe(box);
    box.option('disabled', true);
    expect([element.className, element.ariaDisabled]).toEqual(['kx-component-initnode kx-disabled', 'true']);
    window.dispatchEvent(new Event('test-ping'));
    box.destroy();
    window.dispatchEvent(new Event('test-ping'));
    // The second ping isn't logged, because `destroy` aborts the listener's signal.
    expect(box.steps).toEqual(['create', 'setup', 'ping']);
    expect(getWidgets(element)).toEqual([]);
    expect(element.outerHTML).toBe('<div class=""></div>');
  });

  it('is destroyed when its element is removed permanently', () => {
    const inner = document.createElement('p');
    element.append(inner);
    const box = createWidget(Box, inner, {});
    removeNode(element);
    window.dispatchEvent(new Event('test-ping'));
    // The missing 'ping' shows that the resources are released. There is no 'detached' either,
    // because `destroy` doesn't call `_NotifyDetached`.
    expect(box.steps).toEqual(['create', 'setup']);
    expect(getWidgets(inner)).toEqual([]);
  });

  it("isn't registered if its creation fails", () => {
    const rootAttributes = { id: 'box', class: 'red wide', title: 'no' };
    expect(() => createWidget(Box, element, { rootAttributes })).toThrow(
      'Unsupported values passed to rootAttributes option: title',
    );
    // The id and the classes were set before the error, and the cleanup after a failure doesn't
    // take them back. `kx-component-initnode` is missing because `create` adds it in a later step.
    expect([element.id, element.className]).toEqual(['box', 'red wide']);
    expect(getWidgets(element)).toEqual([]);
  });
});

describe('the element of a widget', () => {
  class Button extends BaseComponent {
    static override readonly widgetName = 'kxTestButton';
    readonly events: string[] = [];

    protected override _SaveAttributes(element: HTMLElement): void {
      // Has to run before the changes below, or 'Changed' would be saved and later restored as the
      // title.
      this._SaveAllAttributes(element);
      element.title = 'Changed';
      element.style.color = 'blue';
    }

    protected override _RestoreAttributes(): void {
      this._RestoreAllAttributes();
    }

    protected override _ComponentCreate(): void {
      super._ComponentCreate();
      const { element } = this;
      // Reads the saved title, because the element's own title is 'Changed' by now.
      element.setAttribute('role', `${this._GetSavedAttributes(element)?.get('title')} button`);
      this._AddHoverable({ element, afterToggle: (type) => this.events.push(type) });
      this._AddActiveable({ element });
    }
  }

  it('shows when it is hovered and pressed', async () => {
    // A previous test may have ended a touch. Mouse events are then ignored for a moment.
    await vi.waitUntil(() => !DomUtils.recentTouchEnd());
    const button = createWidget(Button, element, {});
    const other = document.createElement('p');
    element.after(other);
    createWidget(Button, other, {});
    const classesAfter = (type: string, target = element) => {
      // In browsers, `mouseenter` and `mouseleave` don't bubble. Their names have 10 letters,
      // while `mousedown` has 9 and `mouseup` has 7.
      target.dispatchEvent(new MouseEvent(type, { bubbles: type.length < 10 }));
      return ['kx-hover', 'kx-active'].filter((name) => target.classList.contains(name)).join(' ');
    };
    // Leaving removes both classes, but the press is remembered: entering again before a release
    // brings `kx-active` back.
    expect(['mouseenter', 'mousedown', 'mouseleave', 'mouseenter'].map((type) => classesAfter(type))).toEqual([
      'kx-hover',
      'kx-hover kx-active',
      '',
      'kx-hover kx-active',
    ]);
    // The mouse button is still down, but was pressed on another element.
    expect(classesAfter('mouseenter', other)).toBe('kx-hover');
    expect(classesAfter('mouseup')).toBe('kx-hover');
    // Pressing adds no entry, because `afterToggle` is passed to `_AddHoverable` alone. The other
    // button logs to its own list.
    expect(button.events).toEqual(['mouseenter', 'mouseleave', 'mouseenter']);
    button.option('disabled', true);
    expect(classesAfter('mouseenter')).toBe('');
    button.destroy();
    expect(classesAfter('mouseenter')).toBe('');
    other.remove();
  });

  it('gets its original attributes back', () => {
    element.title = 'First';
    element.style.color = 'red';
    const before = element.outerHTML;
    const button = createWidget(Button, element, {});
    expect(element.getAttribute('role')).toBe('First button');
    button.destroy();
    // `before` has no `class` attribute, but an empty one can remain when the widget's classes are
    // removed.
    element.removeAttribute('class');
    expect(element.outerHTML).toBe(before);
  });
});
