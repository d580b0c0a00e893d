/*
 * Tests toolbars and button sets in a real browser with real key presses and clicks. The toolbar
 * tests follow the focus and the single tab stop through one shared markup, which mixes plain,
 * disabled, radio and menu buttons. The button set tests compare the `value` of a set with the
 * checked state of the native inputs inside it. Where a change reaches the control through an
 * observer, the tests poll instead of checking at once.
 */
import 'kxs/kxbutton';
import 'kxs/kxbuttonset';
import 'kxs/kxmenubutton';
import { Button } from 'kxs/kxbutton-widget';
import { createWidget } from 'kxs/kxcomponentcore';
import { useTestPage } from 'kxs/kxtestpage';
import { Toolbar } from 'kxs/kxtoolbar';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const markup = `<kx-toolbar aria-label="Visit">
  <kx-button>Call</kx-button>
  <kx-button disabled>Mail</kx-button>
  <kx-buttonset-one value="week" aria-label="Period">
    <kx-option value="day">Day</kx-option><kx-option value="week">Week</kx-option>
  </kx-buttonset-one>
  <kx-menu-button>More<kx-menu slot="menu"><kx-option>Log</kx-option></kx-menu></kx-menu-button>
</kx-toolbar>`;

/**
 * The focus may be on an input inside a button, so the text is taken from the surrounding
 * `.kx-button`.
 */
const focusedText = () => document.activeElement?.closest('.kx-button')?.textContent?.trim();
/**
 * Lists the texts of all buttons that the Tab key can reach. A working toolbar gives one entry, or
 * none if nothing in it can be used.
 */
const tabStops = () =>
  [...page.find('kx-toolbar').querySelectorAll<HTMLElement>('button, input')]
    .filter(({ tabIndex }) => tabIndex === 0)
    .map((element) => element.closest('.kx-button')?.textContent?.trim());

/**
 * Presses the keys one after the other and returns the text of the focused button after each of
 * them.
 */
async function press(...keys: readonly string[]): Promise<unknown[]> {
  const seen: unknown[] = [];
  for (const key of keys) {
    await userEvent.keyboard(`{${key}}`);
    seen.push(focusedText());
  }
  return seen;
}

describe('kx-toolbar', () => {
  it('is a single tab stop, and lets arrow keys move between its buttons', async () => {
    await page.show(`<div>${markup}<button id="next"></button></div>`);
    expect(tabStops()).toEqual(['Call']);
    // ArrowRight skips the disabled Mail. ArrowDown moves from Day to Week because they are radio
    // buttons, but does nothing on More. The last two keys wrap around: from More to Call, and
    // back to More.
    expect(await press('Tab', 'ArrowRight', 'ArrowDown', 'ArrowRight', 'ArrowDown', 'ArrowRight', 'ArrowLeft')).toEqual(
      ['Call', 'Day', 'Week', 'More', 'More', 'Call', 'More'],
    );
    expect(tabStops()).toEqual(['More']);
    // Two steps back from More lead over Week to Day, which gets the focus without being checked.
    await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
    expect(focusedText()).toBe('Day');
    await userEvent.keyboard('{Tab}');
    // While Day has the focus it is the tab stop, so Tab leaves the toolbar instead of going to
    // Week. Once the focus is gone, the stop moves to Week, the checked button of the group.
    expect([document.activeElement?.id, tabStops()]).toEqual(['next', ['Week']]);
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(focusedText()).toBe('Week');
  });

  it('follows the reading direction', async () => {
    document.documentElement.dir = 'rtl';
    try {
      await page.show(markup);
      // From right to left, ArrowLeft goes forward. The second ArrowRight steps back from Call,
      // the first button, and so wraps around to More.
      expect(await press('Tab', 'ArrowLeft', 'ArrowRight', 'ArrowRight')).toEqual(['Call', 'Day', 'Call', 'More']);
    } finally {
      document.documentElement.removeAttribute('dir');
    }
  });

  it('moves its tab stop to an enabled button', async () => {
    await page.show(markup);
    const [first, second] = page.host.querySelectorAll('kx-button');
    if (first) first.disabled = true;
    if (second) second.disabled = false;
    // The toolbar learns of the change through a mutation observer, so the tab stop moves a little
    // later.
    await expect.poll(tabStops).toEqual(['Mail']);
    for (const element of page.host.querySelectorAll('kx-button, kx-menu-button, kx-buttonset-one')) {
      Reflect.set(element, 'disabled', true);
    }
    await expect.poll(tabStops).toEqual([]);
  });

  it('sets the chroming of buttons that have none of their own', async () => {
    await page.bind(
      '<kx-toolbar><kx-button>Call</kx-button><kx-button chroming="danger">Delete</kx-button></kx-toolbar>',
      {},
    );
    const chromings = [...page.host.querySelectorAll('kx-button')].map(({ chroming }) => chroming);
    expect(chromings).toEqual(['borderless', 'danger']);
  });

  it('includes native buttons that the application has turned into widgets', async () => {
    const host = await page.show('<div><button>Call</button> <button>Mail</button> <button>Log</button></div>');
    const [call, mail] = [...host.children].map((child) =>
      createWidget(Button, page.find('button', [...host.children].indexOf(child)), {}),
    );
    const toolbar = createWidget(Toolbar, host, {});
    // Disabled after the toolbar was created, so the arrow keys must look up the usable buttons at
    // each press.
    mail?.option('disabled', true);
    expect(await press('Tab', 'ArrowRight', 'ArrowRight')).toEqual(['Call', 'Log', 'Call']);
    toolbar.destroy();
    call?.destroy();
    // Both widgets must take back the classes and attributes that they added, including the
    // `tabindex`.
    expect(page.find('button').outerHTML).toBe('<button>Call</button>');
  });
});

describe('kx-buttonset', () => {
  it('lets only one button be pressed at a time in kx-buttonset-one', async () => {
    const set = await page.show(
      '<kx-buttonset-one><kx-option value="a">A</kx-option><kx-option value="b">B</kx-option></kx-buttonset-one>',
    );
    const events: unknown[] = [];
    set.addEventListener('valueChanged', (event) => {
      // The original event tells a click by the user from a change by the program, which has none.
      if (event instanceof CustomEvent) events.push([event.detail.value, event.detail.originalEvent?.type]);
    });
    await userEvent.click(page.find('.kx-button', 1));
    set.value = 'a';
    expect([events, page.find('input').checked]).toEqual([
      [
        ['b', 'change'],
        ['a', undefined],
      ],
      true,
    ]);
  });

  // A form reset puts native inputs back to their default checked state. The set must keep its own
  // state instead, so that `value` and the inputs still agree.
  it.each([
    ['kx-buttonset-one', 'a'],
    ['kx-buttonset-many', ['a']],
  ])('%s keeps the buttons that the user has pressed when its form is reset', async (tag, value) => {
    const options = '<kx-option value="a">A</kx-option><kx-option value="b">B</kx-option>';
    await page.show(`<form><${tag}>${options}</${tag}></form>`);
    Object.assign(page.find(tag), { value });
    await page.settle();
    const inputs = [...page.host.querySelectorAll('input')];
    inputs[1]?.click();
    // Pressing B releases A in the first set, which gives false and true. In the second set both
    // stay pressed.
    const states = inputs.map(({ checked }) => checked);
    page.host.querySelector('form')?.reset();
    expect([states[1], inputs.map(({ checked }) => checked)]).toEqual([true, states]);
  });

  it('lets each button be pressed separately in kx-buttonset-many, and shows added and removed options', async () => {
    const set = await page.show(
      '<kx-buttonset-many><kx-option value="a">A</kx-option><kx-option value="b">B</kx-option></kx-buttonset-many>',
      { value: ['b'] },
    );
    await userEvent.click(page.find('.kx-button'));
    // A was pressed last but comes first: the expected value follows the order of the options.
    expect(set.value).toEqual(['a', 'b']);
    await userEvent.click(page.find('.kx-button', 1));
    expect(set.value).toEqual(['a']);
    const option = document.createElement('kx-option');
    option.value = 'c';
    option.textContent = 'C';
    set.append(option);
    await expect.poll(() => set.querySelectorAll('input').length).toBe(3);
    page.find('kx-option').remove();
    await expect
      .poll(() => [...set.querySelectorAll('.kx-button')].map(({ textContent }) => textContent))
      .toEqual(['B', 'C']);
  });
});
