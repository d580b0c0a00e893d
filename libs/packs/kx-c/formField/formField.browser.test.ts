/*
 * Tests what `defineFormField` adds around a component, using a small element whose inner field is
 * a plain input. The input shows the settings from the form context in its title, and the methods
 * record their calls in a shared list, so the tests can check both from outside. The last test
 * uses real fields instead and resets the form around them.
 */
import { Context } from 'kxs/kxcontext';
import { boolean, type ElementOf, element, string } from 'kxs/kxelement';
import { useTestPage } from 'kxs/kxtestpage';
import { createElement } from 'preact';
import { useImperativeHandle, useRef } from 'preact/hooks';
import { useFormContext } from 'vdom-components/hooks';
import { expect, it } from 'vitest';
import 'kx-c/input-text';
import 'kx-c/select-multiple';
import 'kxs/kxcheckboxset';
import 'kxs/kxinputsearch';
import 'kxs/kxradioset';
import { definePackElement } from '../definePackElement.ts';
import { defineFormField, type FormFieldProps } from './defineFormField.tsx';
import { type FormFieldHandle, useFormFieldHandle } from './handle.ts';
import { formFieldDetails, formFieldProperties } from './properties.ts';

const town = element('test-town', { ...formFieldProperties, value: string.writeback() }, formFieldDetails);

declare global {
  interface HTMLElementTagNameMap {
    'test-town': ElementOf<typeof town, FormFieldHandle>;
  }
}

// Stands in for a form layout. It renders just its children and provides its `readonly` to them as
// `containerReadonly`, from which the fields conclude that they are in a layout.
definePackElement(
  element('test-layout', { readonly: boolean.provides('containerReadonly') }, { slots: [''] }),
  ({ children }) => children,
);

/**
 * Never emptied. The first test compares the whole list, so a test that calls these methods before
 * it would break it.
 */
const calls: string[] = [];
const methods = {
  reset: () => void calls.push('reset'),
  showMessages: () => void calls.push('showMessages'),
  validate: async () => 'valid' as const,
};

/** Ends the busy state that starts when the user types into the test field. */
let endWork: (() => void) | undefined;

defineFormField(town, ({ ref, id, readonly, addBusyState, onValueChanged }: FormFieldProps<typeof town>) => {
  const input = useRef<HTMLInputElement>(null);
  // Fills the ref from `useFormFieldHandle` with `focus` and `blur`, as a field of
  // `vdom-components` would. Without it, the element's own `focus()` would have nothing to call.
  useImperativeHandle(useFormFieldHandle(ref, methods), () => ({
    focus: () => input.current?.focus(),
    blur: () => input.current?.blur(),
  }));
  const handleInput = () => {
    endWork = addBusyState('looking it up');
    onValueChanged?.(input.current?.value ?? '');
  };
  const { isFormLayout, isReadonly, labelWrapping } = useFormContext();
  // For example, 'true true wrap' means inside a form layout, read-only because of it, and with
  // wrapping labels.
  const title = `${isFormLayout} ${isReadonly} ${labelWrapping}`;
  return createElement('input', {
    title,
    id: `${id}|input`,
    ref: input,
    readOnly: readonly ?? false,
    onInput: handleInput,
  });
});

const page = useTestPage();

it('passes method calls on to the inner component, and describes its busy states', async () => {
  const field = await page.show('<test-town id="city"></test-town>');
  const input = page.find('input');
  expect([field.id, input.id]).toEqual(['city', 'city|input']);
  field.focus();
  expect(document.activeElement).toBe(input);
  field.blur();
  expect(document.activeElement).not.toBe(input);
  field.reset();
  field.showMessages();
  expect(calls).toEqual(['reset', 'showMessages']);
  expect(await field.validate()).toBe('valid');

  input.dispatchEvent(new Event('input'));
  // The work hasn't ended yet, so waiting with a timeout of 0 fails, and the error describes the
  // busy state: tag, id, the default joint ' is ' and the text passed to `addBusyState`.
  const ready = Context.getContext(field).getBusyContext().whenReady(0);
  await expect(ready).rejects.toThrow('busy states: test-town id=city is looking it up');
  endWork?.();
});

it('throws for invalid values and read-only properties, and reports successive changes of its value as one change', async () => {
  const field = await page.show('<test-town value="Cork"></test-town>');
  const changes: unknown[] = [];
  field.onValueChanged = ({ detail: { value, previousValue } }) => changes.push([previousValue, value]);
  field.value = 'Mallow';
  // There is no `settle` between the two assignments, so 'Mallow' is never reported and the one
  // change goes from 'Cork' to 'Limerick'.
  field.value = 'Limerick';
  // `Reflect.set` gets the wrong values past the type checker, so that the check at run time can
  // be tested.
  expect(() => Reflect.set(field, 'labelEdge', 'bottom')).toThrow(
    "Invalid value 'bottom' found for property 'labelEdge'.Expected one of the following 'none,inside,start,top'.",
  );
  expect(() => Reflect.set(field, 'valid', 'valid')).toThrow("Read-only property 'valid' cannot be set.");
  await page.settle();
  expect(changes).toEqual([['Cork', 'Limerick']]);
});

it('uses the settings of a surrounding form layout unless it has its own', async () => {
  const view = `
    <test-layout readonly="[[isReadonly]]">
      <test-town></test-town><test-town readonly="[[false]]" label-wrapping="truncate"></test-town>
    </test-layout>
    <test-town></test-town>`;
  await page.bind(view, { isReadonly: true });
  const inputs = [...document.querySelectorAll('input')].map(({ readOnly, title }) => [readOnly, title]);
  // The second field is editable although its layout is read-only, because its own `readonly` wins
  // for the input while the context still says true. The third has no layout and gets the
  // defaults.
  expect(inputs).toEqual([
    [true, 'true true wrap'],
    [false, 'true true truncate'],
    [false, 'false false wrap'],
  ]);
});

it('all fields keep showing their values when the form around them is reset', async () => {
  const options = ['Cork', 'Kerry'].map((name) => `<kx-option value="${name}">${name}</kx-option>`).join('');
  const form = await page.show(`<form>
    <kx-c-input-text value="Cork"></kx-c-input-text><kx-input-search value="Cork"></kx-input-search>
    <kx-c-select-multiple></kx-c-select-multiple>
    <kx-checkboxset value='["Kerry"]'>${options}</kx-checkboxset><kx-radioset value="Kerry">${options}</kx-radioset></form>`);
  // A `Set` can't be written in the markup, so this value is assigned as a property.
  page.find('kx-c-select-multiple').value = new Set(['Cork']);
  await page.settle();
  const getStates = () =>
    [...form.querySelectorAll('input')].map(({ type, value, checked }) => (type === 'text' ? value : checked));
  const before = getStates();
  if (form instanceof HTMLFormElement) form.reset();
  // The browser resets the inputs after the `reset` listeners have run, and `defineFormField`
  // restores its fields in a timer after that. Reading at once would be too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Three texts, then Cork and Kerry as checkboxes and again as radio buttons, with Kerry checked
  // in both.
  await expect.poll(getStates).toEqual(['Cork', 'Cork', 'Cork', false, true, false, true]);
  expect(getStates()).toEqual(before);
});
