/*
 * Runs the bridge in a real browser, with a minimal component that keeps its values in a plain
 * object. Tests build a detached element from markup, optionally set properties on it, then insert
 * it with show(), which records change events and waits for the page to settle. The events array
 * is shared by the tests and emptied at each show(), so expectations cover only what happened
 * since then or since a later reset.
 */
import { Context } from 'kxs/kxcontext';
import { BaseCustomElementBridge, BridgedElement, createElementClass } from 'kxs/kxcustomelement';
import { CustomElementUtils, ElementState } from 'kxs/kxcustomelement-utils';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import { addListenerProperties } from './listenerProperties.ts';

/**
 * The properties cover the different paths through the bridge: an enum, a read-only value, nested
 * values, an array and the special attribute "disabled". The event kxAction is what makes the
 * property onKxAction available to the listener test.
 */
const metadata = addListenerProperties({
  properties: {
    size: { type: 'number', value: 1 },
    shape: { type: 'string', enumValues: ['round', 'square'] },
    area: { type: 'number', readOnly: true },
    options: { type: 'object', properties: { colour: { type: 'string' }, border: { type: 'object' } } },
    parts: { type: 'Array<string>', writeback: true },
    disabled: { type: 'boolean' },
  },
  events: { kxAction: {} },
  methods: { fold: { internalName: 'foldUp' } },
});

class BoxBridge extends BaseCustomElementBridge {
  readonly values: Record<string, unknown> = {};
  readonly calls: string[] = [];
  /**
   * A field rather than a method, so that a test can replace it on one bridge before the element
   * is inserted.
   */
  create = (): Promise<void> | void => undefined;

  protected override CreateComponent(): Promise<void> | void {
    return this.create();
  }

  /**
   * Returns undefined until something is written. The default of 1 for size is therefore not seen
   * in these tests.
   */
  protected override ReadProperty(name: string): unknown {
    return this.values[name];
  }

  protected override WriteProperty(name: string, value: unknown): void {
    this.values[name] = value;
  }

  protected override ShouldRemoveDisabled(): boolean {
    return true;
  }

  /**
   * The template string joins the parameters with commas, so fold(1, 2) yields "foldUp(1,2)",
   * which shows that the internal name arrives here.
   */
  override CallMethod(name: string, parameters: readonly unknown[]): unknown {
    return `${name}(${parameters})`;
  }
}

// Runs once for the whole module, because a browser refuses to define the same tag twice.
CustomElementUtils.registerElement(
  'test-bridged-box',
  {
    descriptor: { metadata },
    stateClass: ElementState,
    createBridge: (state) => new BoxBridge(state, metadata.properties ?? {}),
  },
  createElementClass(metadata),
);

/**
 * Importing the template's content into the document upgrades the element without inserting it.
 * Tests can thus set properties before the element is connected.
 */
function makeBox(markup = '<test-bridged-box></test-bridged-box>'): BridgedElement {
  const template = document.createElement('template');
  template.innerHTML = markup;
  const box = document.importNode(template.content, true).firstElementChild;
  if (!(box instanceof BridgedElement)) throw new Error('The tag is not registered.');
  return box;
}

/** Returns the message of the next uncaught error, and prevents the test run from counting it as a failure. */
function waitForUncaughtError(): Promise<string> {
  return new Promise((resolve) => {
    // Stopping the event here keeps it from listeners that would run later, such as those of the
    // test runner. The listener is removed after one error, so each expected error needs its own
    // call.
    const listener = (event: ErrorEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      resolve(event.message);
    };
    window.addEventListener('error', listener, { capture: true, once: true });
  });
}

describe('an element with a bridge', () => {
  const page = useTestPage();
  const events: unknown[] = [];

  async function show(box: BridgedElement): Promise<BridgedElement> {
    events.length = 0;
    for (const name of ['size', 'options', 'parts']) {
      // Listens before the element is inserted, so that events fired during creation would be
      // recorded too.
      box.addEventListener(`${name}Changed`, (event) => events.push(event instanceof CustomEvent && event.detail));
    }
    page.host.append(box);
    await page.settle();
    return box;
  }

  it('applies its attributes first, then the properties that were set before it entered the page', async () => {
    const box = makeBox('<test-bridged-box size="3" area="9" options.colour="red" shape="[[a]]"></test-bridged-box>');
    box.setProperty('size', 4);
    await show(box);
    // size is 4 because the stored value is played back after the attribute's 3. The attribute of
    // the read-only area is skipped, and so is the expression in shape. The dotted attribute
    // creates the options object around its value.
    expect(['size', 'area', 'options', 'shape'].map((name) => box.getProperty(name))).toEqual([
      4,
      undefined,
      { colour: 'red' },
      undefined,
    ]);
    expect(box.className).toBe('kx-complete');
    // Values from the page fire no change events until the element is complete.
    expect(events).toEqual([]);
    expect(Reflect.get(box, 'fold').call(box, 1, 2)).toBe('foldUp(1,2)');
  });

  it('fires one event for a nested value, and leaves the previous object unchanged', async () => {
    const box = await show(makeBox());
    const before = { colour: 'red', border: { width: 1 } };
    box.setProperty('options', before);
    // Drops the event for setting the whole object, so that only the nested change remains.
    events.length = 0;
    box.setProperty('options.border.width', 2);
    const value = { colour: 'red', border: { width: 2 } };
    const subproperty = { path: 'options.border.width', value: 2, previousValue: 1 };
    expect(events).toEqual([{ subproperty, value, previousValue: before, updatedFrom: 'external' }]);
    // The bridge writes a changed copy. If it modified the object in place, previousValue in the
    // event would show the new width as well.
    expect(before.border.width).toBe(1);
  });

  it('fires no event if the new value equals the current one', async () => {
    const box = await show(makeBox('<test-bridged-box size="3" parts=\'["a"]\'></test-bridged-box>'));
    // The array is a new one with equal items, so this also shows that arrays are compared by
    // content.
    box.setProperties({ size: 3, parts: ['a'] });
    expect(events).toEqual([]);
    box.setProperty('size', 5);
    expect(events).toEqual([{ value: 5, previousValue: 3, updatedFrom: 'external' }]);
  });

  it('applies an attribute again, even with the same text, if its property has changed in the meantime', async () => {
    const box = await show(makeBox('<test-bridged-box size="3"></test-bridged-box>'));
    box.setProperty('size', 5);
    // The text is the same as before, but setting the property to 5 has marked it as dirty, so the
    // attribute is applied again. The expression below leaves the value at 3, and removing the
    // attribute resets it to undefined.
    box.setAttribute('size', '3');
    expect(box.getProperty('size')).toBe(3);
    box.setAttribute('size', '{{size}}');
    expect(box.getProperty('size')).toBe(3);
    box.removeAttribute('size');
    expect(box.getProperty('size')).toBe(undefined);
  });

  it('replaces the previous listener when a listener property is set', async () => {
    const box = await show(makeBox());
    const received: string[] = [];
    Reflect.set(box, 'onKxAction', () => received.push('first'));
    Reflect.set(box, 'onKxAction', () => received.push('second'));
    box.dispatchEvent(new Event('kxAction'));
    Reflect.set(box, 'onKxAction', undefined);
    box.dispatchEvent(new Event('kxAction'));
    expect(received).toEqual(['second']);
  });

  // The rows fail for different reasons: a read-only property, a value outside the enum, a text
  // that isn't a number, and a value of the wrong type.
  it.each([
    ['area', 1, "Read-only property 'area' cannot be set."],
    ['shape', 'flat', "Invalid value 'flat' found for property 'shape'.Expected one of the following 'round,square'."],
    ['size', 'wide', "Unable to parse size='wide'"],
    ['size', {}, 'Expected a value of type number'],
  ])('rejects %s = %s', async (name, value, message) => {
    const box = await show(makeBox());
    expect(() => box.setProperty(name, value)).toThrow(message);
    // Validation comes before writing, so a rejected value leaves no trace.
    expect(box.getProperty(name)).toBe(undefined);
  });

  it('keeps the classes of the component when the page changes the class attribute', async () => {
    const box = await show(makeBox('<test-bridged-box class="wide red"></test-bridged-box>'));
    box.classList.add('component');
    box.setAttribute('class', 'red low');
    // Only the classes that came from the attribute are exchanged: "wide" goes and "low" comes.
    // The order isn't part of the contract, hence the sorting.
    expect([...box.classList].sort()).toEqual(['component', 'kx-complete', 'low', 'red']);
    box.removeAttribute('class');
    expect([...box.classList].sort()).toEqual(['component', 'kx-complete']);
  });

  it('is created only once, even if it moves in the page', async () => {
    const box = makeBox();
    let count = 0;
    const bridge = CustomElementUtils.getElementBridge(box);
    // If the bridge had another type, the count would stay 0 and the test would fail.
    if (bridge instanceof BoxBridge) {
      bridge.create = () => {
        count += 1;
      };
    }
    // Removes the element again at once, which pauses its creation. The later prepend() moves it
    // when it is already complete, so the bridge only reports that it was reattached.
    page.host.append(box);
    box.remove();
    await show(box);
    page.host.prepend(box);
    expect(count).toBe(1);
    // The interrupted creation must not leave the page waiting.
    expect(Context.getPageContext().getBusyContext().isReady()).toBe(true);
  });

  it('stops blocking the page when an attribute is invalid', async () => {
    // Must listen before show(), because the error is thrown while the element is being connected.
    const failure = waitForUncaughtError();
    const box = await show(makeBox('<test-bridged-box size="wide"></test-bridged-box>'));
    expect(await failure).toContain("Error while parsing parsing attribute size. Error: Unable to parse size='wide'");
    expect(box.className).toBe('kx-incomplete');
  });

  // Unlike an invalid attribute, an invalid early value is reported and skipped during playback.
  // The shape that was set after it is still applied, and the element becomes complete.
  it('is created with all valid properties, even if another property is invalid', async () => {
    const failure = waitForUncaughtError();
    const box = makeBox();
    box.setProperty('size', 'wide');
    box.setProperty('shape', 'round');
    await show(box);
    expect(await failure).toContain("Unable to parse size='wide'");
    expect([box.className, box.getProperty('shape')]).toEqual(['kx-complete', 'round']);
  });

  it('replaces the attribute "disabled" with the property', async () => {
    const box = await show(makeBox('<test-bridged-box disabled></test-bridged-box>'));
    expect([box.hasAttribute('disabled'), box.getProperty('disabled')]).toEqual([false, true]);
    // Once the attribute has been removed, later changes to it are refused: it is removed again
    // and the property stays true.
    box.setAttribute('disabled', 'false');
    expect([box.hasAttribute('disabled'), box.getProperty('disabled')]).toEqual([false, true]);
  });

  it('ignores moves of its slot nodes unless they are allowed', async () => {
    // The element inherits its provider from the host and remembers it, so this must be set before
    // the element is shown.
    page.host.dataset.kxBindingProvider = 'vdom';
    const box = await show(makeBox('<test-bridged-box><i></i><b></b></test-bridged-box>'));
    const [first, last] = box.children;
    if (!first || !last) throw new Error('The children are gone.');
    // The call returns the node as the DOM method normally does, although nothing has moved.
    expect(box.appendChild(first)).toBe(first);
    box.moveBefore(first, null);
    expect(box.lastElementChild).toBe(last);
    CustomElementUtils.allowSlotRelocation(true);
    box.appendChild(first);
    expect(box.lastElementChild).toBe(first);
    box.moveBefore(last, null);
    expect(box.lastElementChild).toBe(last);
    // The permission isn't tied to this element, so it is withdrawn for the tests that follow.
    CustomElementUtils.allowSlotRelocation(false);
  });
});
