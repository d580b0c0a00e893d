/*
 * Tests in a real browser how compiled views render, update, fail and clean up. Most tests pass
 * markup and data to a helper that compiles a view, binds one copy and appends it to the test
 * page; they then change observables and compare the page with the expected result. The functions
 * that unbind the copies are collected and called after each test, so that no binding outlives its
 * test. Tests with custom elements also wait for the page to settle before they read it.
 */
import { compileView } from 'kxs/kxbinding';
import { Composite } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import 'kxs/kxinputtext';
import { observable, observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { failures } from '../observable/index.ts';

describe('A view', () => {
  const page = useTestPage();
  let unbindFunctions: (() => void)[];

  beforeEach(() => {
    unbindFunctions = [];
    delete page.host.dataset.kxBindingProvider;
  });

  afterEach(() => {
    for (const unbind of unbindFunctions) unbind();
    vi.restoreAllMocks();
  });

  // Binds the copy before it is in the page, so the first values are applied to detached nodes. An
  // error from compiling or binding leaves the page as it was.
  function show(markup: string, data: object): void {
    const copy = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    unbindFunctions.push(copy.bind({ $data: data }));
    page.host.append(copy.content);
  }

  /** Returns the visible markup, without the comments that replace binding elements. */
  const getMarkup = () => page.host.innerHTML.replace(/<!--.*?-->/gs, '');

  // Each row has the markup, the result while text is "one", and the result after it becomes
  // "two". Without a third entry the result must stay the same. In the row with ":aria-expanded",
  // "!text" negates the observable object and not its value, so it is false both times: the aria
  // attribute keeps "false", while "hidden" is left out.
  it.each([
    ['<kx-bind-text value="Hello"></kx-bind-text>', 'Hello', 'Hello'],
    ['<kx-bind-text value="[[text]]"></kx-bind-text>', 'one', 'two'],
    ['<kx-bind-text value="[[none]]"></kx-bind-text>', '', ''],
    ['<kx-bind-text>as it is</kx-bind-text>', '<kx-bind-text>as it is</kx-bind-text>'],
    ['<kx-bind-if test="[[text.value === \'two\']]"><b>two</b></kx-bind-if>', '', '<b>two</b>'],
    ['<kx-bind-if test="false"><b>never</b></kx-bind-if>', ''],
    ['<b :title="[[text]]" :hidden="[[none]]"></b>', '<b title="one"></b>', '<b title="two"></b>'],
    ['<b :aria-expanded="[[!text]]" :hidden="[[!text]]"></b>', '<b aria-expanded="false"></b>'],
    ['<b :class="[[text]]"></b>', '<b class="one"></b>', '<b class="two"></b>'],
    ['<b class="own" :class="[[text]]"></b>', '<b class="own one"></b>', '<b class="own two"></b>'],
    ['<b :class="[[[text.value, \'x\']]]"></b>', '<b class="one x"></b>', '<b class="two x"></b>'],
    ['<b :class="[[{ one: text.value === \'one\', list }]]"></b>', '<b class="one list"></b>', '<b class="list"></b>'],
    ['<b :class=\'["a", "b"]\'></b>', '<b class="a b"></b>'],
    ['<b :style.font-family="[[text]]"></b>', '<b style="font-family: one;"></b>', '<b style="font-family: two;"></b>'],
    [
      '<b :style="[[{ fontFamily: text }]]"></b>',
      '<b style="font-family: one;"></b>',
      '<b style="font-family: two;"></b>',
    ],
    [
      '<i><kx-bind-for-each data="[1, 2]"><template><b :id="[[$current.data]]"></b></template></kx-bind-for-each></i>',
      '<i><b id="1"></b><b id="2"></b></i>',
    ],
  ])('renders %s', (markup, expected, later = expected) => {
    const text = observable('one');
    show(markup, { text, none: null, list: observable(true) });
    expect(getMarkup()).toBe(expected);
    text.value = 'two';
    expect(getMarkup()).toBe(later);
  });

  it.each([
    [
      '<b :style="[[x]]" :style.color="red" id="a"></b>',
      'Cannot have both style and style.* data bound attributes on B with id a',
    ],
    ['<b :onclick="[[x]]"></b>', 'The attribute "onclick" contains code'],
    [
      '<kx-bind-for-each data="{}"><template></template></kx-bind-for-each>',
      'either a JSON array or an expression : Error: got value {}',
    ],
    ['<kx-bind-for-each><template></template></kx-bind-for-each>', 'should be either a JSON array or an expression'],
    ['<kx-bind-for-each data="[]"></kx-bind-for-each>', 'Template not found'],
    ['<kx-bind-dom></kx-bind-dom>', "Missing the required 'config' attribute on <kx-bind-dom>"],
    ['<kx-bind-text value="[[a b]]"></kx-bind-text>', 'Unexpected "b" in expression "a b"'],
  ])('rejects %s', (markup, message) => {
    // Compares only a part of the message. The error has to be thrown out of show itself, because
    // one raised while a NodeBinding runs would go to failures.report instead.
    expect(() => show(markup, {})).toThrow(message);
  });

  it('keeps the classes that code has added to an element', () => {
    const text = observable('');
    show('<b :class="[[text]]"></b>', { text });
    const [element] = page.host.children;
    // The first run has set the class attribute to an empty text. After this line it no longer
    // equals the value applied last, so ClassPlan stops replacing the attribute. For "two" it
    // removes "one", adds "two" and leaves "lifted" alone.
    element?.classList.add('lifted');
    const seen = ['one', 'two', ''].map((classes) => {
      text.value = classes;
      return element?.className;
    });
    expect(seen).toEqual(['lifted one', 'lifted two', 'lifted']);
  });

  it('updates plain fields from the model even after the user has changed them', () => {
    const text = observable('one');
    const isChosen = observable(true);
    show(
      '<input :value="[[text]]"><textarea :value="[[text]]"></textarea><input type="checkbox" :checked="[[isChosen]]">',
      {
        text,
        isChosen,
      },
    );
    const [input, area, box] = page.host.children;
    for (const field of [input, area]) Object.assign(field ?? {}, { value: 'typed' });
    if (box instanceof HTMLElement) box.click();
    text.value = 'two';
    // The click has cleared the box, but the last value applied is still true, and PlanBinding
    // skips a value equal to the last one. Going through false makes the following true count as
    // new, so the box is checked again.
    isChosen.value = false;
    isChosen.value = true;
    const read = [input, area].map((field) => field && Reflect.get(field, 'value'));
    expect([...read, box && Reflect.get(box, 'checked')]).toEqual(['two', 'two', true]);
  });

  it('repeats a template, and reuses the nodes of entries that stay', () => {
    const items = observableArray(['a', 'b', 'c']);
    const markup = `<kx-bind-for-each data="[[items]]"><template data-kx-as="row">
      <li><kx-bind-text value="[[row.index + row.data]]"></kx-bind-text></li>
    </template></kx-bind-for-each>`;
    show(markup, { items });
    const rows = () => [...page.host.children];
    const texts = () => rows().map((row) => row.textContent);
    expect(texts()).toEqual(['0a', '1b', '2c']);
    // Keeps the rows of "a" and "c" from before the changes. The order c, x, y, a, z, z below must
    // bring them back at positions 0 and 3, and show the repeated "z" as two rows.
    const [a, , c] = rows();
    items.unshift('z');
    expect(texts()).toEqual(['0z', '1a', '2b', '3c']);
    items.value = ['c', 'x', 'y', 'a', 'z', 'z'];
    expect(texts()).toEqual(['0c', '1x', '2y', '3a', '4z', '5z']);
    expect([rows()[0], rows()[3]]).toEqual([c, a]);
    items.value = [];
    expect(page.host.textContent).toBe('');
  });

  // The last number is how many rows may move while the focused row stays in place, since taking
  // an element out of the document makes it lose the focus. For "eabcd" with the focus on b,
  // moving e is enough. With the focus on e, the other four must move around it. In "xbdyca", b
  // and d keep their order, c and a move, and x and y are new.
  it.each([
    ['b', 'eabcd', 1],
    ['e', 'eabcd', 4],
    ['a', 'bcdea', 4],
    ['c', 'edcba', 4],
    ['d', 'xbdyca', 2],
  ])('keeps the focus on %s when the order becomes %s, and moves as few rows as possible', (name, order, moves) => {
    const items = observable<readonly string[]>([...'abcde']);
    const markup = `<kx-bind-for-each data="[[items]]"><template>
      <kx-bind-if test="[[true]]"><p><button :name="[[$current.data]]"></button></p></kx-bind-if><hr>
    </template></kx-bind-for-each>`;
    show(markup, { items });
    const button = page.host.querySelector<HTMLElement>(`[name=${name}]`);
    button?.focus();
    const observer = new MutationObserver(() => {});
    observer.observe(page.host, { childList: true });
    items.value = [...order];
    // Reads the records directly, without waiting for the observer's callback, which therefore
    // does nothing.
    const removed = observer.takeRecords().flatMap(({ removedNodes }) => [...removedNodes]);
    // A move shows up as a removed node that is in the document again. Counting only paragraphs
    // gives one per row, although each row also has a line, and leaves out the row of an entry
    // that is gone.
    const moved = removed.filter((node) => node instanceof HTMLParagraphElement && node.isConnected);
    expect(Array.from(page.host.querySelectorAll('button'), (each) => each.name).join('')).toBe(order);
    expect([document.activeElement, moved.length]).toEqual([button, moves]);
  });

  it('unsubscribes from all observables when it is unbound', () => {
    const open = observable(true);
    const items = observableArray([observable('a')]);
    const markup = `<kx-bind-if test="[[open]]"><kx-bind-for-each data="[[items]]"><template>
      <p :title="[[$current.data]]" :class="[[open]]"></p>
    </template></kx-bind-for-each></kx-bind-if>`;
    show(markup, { open, items });
    const followed = () => [open, items, ...items.value].map(({ isFollowed }) => isFollowed);
    expect(followed()).toEqual([true, true, true]);
    open.value = false;
    // Hiding the content disposes of the bindings inside it, so the list and its entry lose their
    // followers. The condition still follows "open"; otherwise the content could never come back.
    expect(followed()).toEqual([true, false, false]);
    open.value = true;
    expect(followed()).toEqual([true, true, true]);
    // Takes the function off the list as well, so that it isn't called a second time after the
    // test.
    unbindFunctions.pop()?.();
    expect(followed()).toEqual([false, false, false]);
  });

  it('calls the listeners of plain elements', () => {
    const calls: unknown[][] = [];
    const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
    const markup = `<kx-bind-for-each data="[[[7]]]"><template>
      <b on-click="[[onTap]]" on-focus="[[text]]"></b>
    </template></kx-bind-for-each>`;
    show(markup, { onTap: (...values: unknown[]) => calls.push(values), text: 'none' });
    const event = new Event('click');
    page.host.querySelector('b')?.dispatchEvent(event);
    const current = expect.objectContaining({ data: 7 });
    // A listener gets the event, the data of the current entry and the whole binding context, in
    // this order.
    expect(calls).toEqual([[event, current, expect.objectContaining({ $current: current })]]);
    // A value that isn't a function is reported and not thrown, so the click listener on the same
    // element still works.
    const message = "Invalid type 'string' found for attribute 'on-focus'. Expected value of type 'function'.";
    expect(report).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining(message) }));
  });

  it('binds deferred content only when it is activated', () => {
    const read = vi.fn(() => 'Hello');
    const markup = '<kx-defer><b><kx-bind-text value="[[read()]]"></kx-bind-text></b></kx-defer>';
    show(markup, { read });
    expect([getMarkup(), read.mock.calls.length]).toEqual(['<kx-defer></kx-defer>', 0]);
    const activate = (element: Element | null) => element && Reflect.get(element, '_activate').call(element);
    activate(page.host.firstElementChild);
    expect(getMarkup()).toBe('<kx-defer><b>Hello</b></kx-defer>');

    // The opposite order: this copy is activated before it has a context, and its content must
    // appear as soon as it is bound.
    const copy = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    activate(copy.content.firstElementChild);
    unbindFunctions.push(copy.bind({ $data: { read } }));
    expect(copy.content.textContent).toBe('Hello');
  });

  it('binds nodes from the view model to the data that comes with them', async () => {
    const view = HtmlUtils.stringToNodeArray('<b><kx-bind-text value="[[name]]"></kx-bind-text></b>');
    const config = observable<unknown>({ view, data: { name: 'Kim' } });
    show('<kx-bind-dom config="[[config]]"></kx-bind-dom>', { config });
    expect(getMarkup()).toBe('<b>Kim</b>');
    // This promise is replaced before its result arrives. The result must then be ignored, or
    // "late" would overwrite "Lee".
    config.value = Promise.resolve({ view, data: { name: 'late' } });
    config.value = { view, data: { name: 'Lee' } };
    await Promise.resolve();
    expect(getMarkup()).toBe('<b>Lee</b>');
    config.value = null;
    expect(getMarkup()).toBe('');
  });

  it.each([
    ['a condition', '<kx-bind-if test="[[isShown]]">FIELD</kx-bind-if>'],
    [
      'an entry',
      '<kx-bind-for-each data="[[isShown.value ? [1] : []]]"><template><p>FIELD</p></template></kx-bind-for-each>',
    ],
  ])('saves the text typed into a field that %s removes', async (_what, markup) => {
    const [text, isShown] = [observable(''), observable(true)];
    show(markup.replace('FIELD', '<kx-input-text label-hint="Town" value="{{text}}"></kx-input-text>'), {
      text,
      isShown,
    });
    await page.settle();
    page.host.querySelector('input')?.focus();
    await userEvent.keyboard('Cork');
    // The field still has the focus, so nothing but its removal can make it write the typed text
    // back to the model.
    isShown.value = false;
    await page.settle();
    expect([getMarkup(), text.value]).toEqual(['', 'Cork']);
  });

  it('never runs bound text as code', async () => {
    // Holds markup that would run code if it were parsed, and an expression that would call the
    // mock if the text were compiled as part of a view.
    const evil = `<img src="x" onerror="ran = true"><script>ran = true</script>[[ran()]]`;
    const ran = vi.fn();
    Object.assign(globalThis, { ran: false });
    const markup = `<kx-bind-text value="[[evil]]"></kx-bind-text><b :title="[[evil]]" :class="[[evil]]"></b>
      <a :href="[[link]]"></a><a :href="[['https://example.com/']]"></a>`;
    // URL parsers drop leading spaces and line breaks inside a scheme, so this link would still
    // run as a script. The attribute must be missing. The array in the other link becomes plain
    // text and is kept.
    show(markup, { evil, ran, link: ' java\nscript:ran = true' });
    expect(page.host.querySelector('img, script')).toBeNull();
    expect([...page.host.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
      null,
      'https://example.com/',
    ]);
    // An image reports a failed load only later, so its handler would need some time to run.
    await new Promise((done) => setTimeout(done, 20));
    expect([Reflect.get(globalThis, 'ran'), ran.mock.calls]).toEqual([false, []]);
    Reflect.deleteProperty(globalThis, 'ran');
  });

  it('shows content of the page in the slots of a composite', async () => {
    Composite.register('test-binding-slots', {
      view: `<h1><kx-bind-slot name="title">Untitled</kx-bind-slot></h1><kx-bind-if test="[[$properties.open]]">
        <kx-bind-slot></kx-bind-slot></kx-bind-if>
        <kx-bind-for-each data="[[[1, 2]]]"><template>
          <kx-bind-template-slot name="row" data="[[{ number: $current.data }]]" as="own">
            <template><i><kx-bind-text value="[[own.number]]"></kx-bind-text></i></template>
          </kx-bind-template-slot>
        </template></kx-bind-for-each>`.replace(/>\s+</g, '><'),
      viewModel: {},
      metadata: { properties: { open: { type: 'boolean', value: true } }, slots: { '': {}, title: {}, row: {} } },
    });
    const name = observable('Kim');
    const open = observable(true);
    const markup = `<test-binding-slots open="[[open]]"><b slot="title"><kx-bind-text value="[[name]]"></kx-bind-text></b><u>!</u>
      <template slot="row" data-kx-as="row"><s><kx-bind-text value="[[name.value + row.number]]"></kx-bind-text></s></template>
    </test-binding-slots><test-binding-slots></test-binding-slots>`;
    show(markup, { name, open });
    const texts = () => [...page.host.children].map((element) => element.textContent);
    await page.settle();
    // In the first element, "Kim" fills the title, "!" the default slot, and the row template runs
    // for 1 and 2 with both the page's name and the slot's number. The second element has no
    // content, so it shows the fallback title and its own row template.
    expect(texts()).toEqual(['Kim!Kim1Kim2', 'Untitled12']);
    open.value = false;
    name.value = 'Lee';
    await page.settle();
    // Only "!" disappears, because the default slot is inside the condition. The other slots stay
    // and follow the new name.
    expect(texts()).toEqual(['LeeLee1Lee2', 'Untitled12']);
    open.value = true;
    await page.settle();
    expect(texts()).toEqual(['Lee!Lee1Lee2', 'Untitled12']);
  });
});
