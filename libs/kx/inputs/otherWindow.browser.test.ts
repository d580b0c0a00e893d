/*
 * Checks that a switch to another window neither ends the typing in a field nor changes where the
 * Tab key leads. The switch is simulated with focus events only, so the element that has the focus
 * keeps it throughout.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputnumber';
import 'kxs/kxselectsingle';
import 'kxs/kxstreamlist';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxwaterfalllayout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

/** Fires the events of a switch to another window and back. The active element stays the same. */
function switchWindows(): void {
  const { activeElement } = document;
  // Only "focusout" and "focusin" bubble, as in browsers, so listeners on ancestors don't get
  // "blur" and "focus".
  for (const type of ['blur', 'focusout', 'focus', 'focusin'])
    activeElement?.dispatchEvent(new FocusEvent(type, { bubbles: type.startsWith('focus') && type !== 'focus' }));
}

// If the switch turned "12." into "12", typing 5 would result in 125 instead of 12.5.
it.each([
  ['kx-input-number', '12.', '5', 12.5],
  ['kx-input-date', '5/13/20', '27', '2027-05-13'],
  ['kx-select-single', 'Gal', 'way', 'G'],
] as const)(
  'users of a %s can continue typing after they have been in another window',
  async (tag, first, second, value) => {
    // "Wayside" is there to catch lost text: if "Gal" were dropped during the switch, "way" alone
    // would fit Wayside, with the value "W".
    const towns = ['Cork', 'Wayside', 'Galway'].map((label) => ({ label, value: label.slice(0, 1) }));
    const data = new ArrayDataProvider(towns, { keyAttributes: 'value', textFilterAttributes: ['label'] });
    const field = await page.show(`<${tag} label-hint="Field"></${tag}>`, tag === 'kx-select-single' ? { data } : {});
    await userEvent.click(field.querySelector('input') ?? field);
    await userEvent.keyboard(first);
    await page.settle();
    switchWindows();
    await page.settle();
    await userEvent.keyboard(second);
    await page.settle();
    await userEvent.keyboard('{Tab}');
    await page.settle();
    expect(field.value).toBe(value);
  },
);

it.each(['kx-stream-list', 'kx-waterfall-layout'])(
  'in a %s, the Tab key still leads to the next field of the row after users have been in another window',
  async (tag) => {
    await page.show(`<${tag}><template slot="itemTemplate"><div><input><input></div></template></${tag}>`);
    Object.assign(page.find(tag), { data: new ArrayDataProvider([{ id: 1 }], { keyAttributes: 'id' }) });
    await page.settle();
    await userEvent.click(page.find('input'));
    switchWindows();
    await userEvent.keyboard('{Tab}');
    // The second input of the same row, not an element after the list.
    expect(document.activeElement).toBe(page.find('input', 1));
  },
);
