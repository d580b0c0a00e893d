/*
 * Renders the form generator into a live page and checks what the browser makes of it: where
 * labels go, whether a label is shared, and how fields are spread over columns. `show` renders
 * into the same host again and again, so a second call within a test updates what is already
 * there.
 */
import 'kxs/kxinputtext';
import { useTestPage } from 'kxs/kxtestpage';
import { type FormGeneratorProps, VFormGenerator } from 'kxs/kxvformgenerator';
import { h, render } from 'preact';
import { afterEach, expect, it } from 'vitest';

const page = useTestPage();
// Unmounts the form, so that the next test doesn't update the components of this one.
afterEach(() => render(null, page.host));

const input = (props = {}) => h('kx-input-text', props);

async function show(props: FormGeneratorProps) {
  render(h(VFormGenerator, props), page.host);
  await page.settle();
  return page.host.querySelector<HTMLElement>('.kx-form') ?? page.host;
}

it('VFormGenerator shows each label at the edge that the field or the theme specifies', async () => {
  const form = await show({
    formControls: [
      { content: input(), labelText: 'Name' },
      { content: () => input({ id: 'city' }), labelText: 'City', labelEdge: 'start', labelWidth: '40%' },
      { content: [input({ id: 'street' })], labelText: 'Street', labelEdge: 'top' },
      { content: input(), labelText: 'Never shown', labelEdge: 'none' },
      { content: null, labelText: 'No field' },
    ],
  });
  const fields = [...form.querySelectorAll('kx-input-text')];
  // The first control names no edge, so its `inside` comes from the theme. The control without
  // content adds an empty cell but no field, which leaves four.
  expect(fields.map(({ labelEdge, labelHint }) => [labelEdge, labelHint])).toEqual([
    ['inside', 'Name'],
    ['provided', ''],
    ['provided', ''],
    ['none', ''],
  ]);
  const labels = [...form.querySelectorAll('kx-label')].filter((label) => !label.closest('kx-input-text'));
  // Preact sets `for` as a property where the element has one and as an attribute otherwise, so
  // both are tried.
  expect(labels.map((label) => [label.getAttribute('for') ?? label.for, label.textContent])).toEqual([
    ['city', 'City'],
    ['street', 'Street'],
  ]);
  const labelWidth = labels[0]?.closest('.kx-formlayout-inline-label')?.getBoundingClientRect().width ?? 0;
  // One decimal digit allows a deviation of less than 0.05.
  expect(labelWidth / form.getBoundingClientRect().width).toBeCloseTo(0.4, 1);
});

it('VFormGenerator shows one label for several fields', async () => {
  const content = [input({ key: 'from', labelHint: 'From' }), input({ key: 'to', labelHint: 'To' })];
  const form = await show({ formControls: [{ content, labelText: 'Period', labelEdge: 'top' }] });
  expect(form.querySelector('kx-label')?.textContent).toBe('Period');
  expect(form.querySelectorAll('kx-input-text')).toHaveLength(2);
});

it.each([
  [{ columns: 2 }, 2, true],
  [{ columns: 0, maxColumns: 3 }, 3, false],
])('with the options %o, VFormGenerator arranges fields in %i columns', async (props, count, isFixed) => {
  const formControls = Array.from({ length: 6 }, (_, key) => ({ key, content: input() }));
  for (const direction of ['column', 'row'] as const) {
    const form = await show({ ...props, direction, formControls });
    expect(form.parentElement?.className).toBe(`kx-form-layout kx-formlayout-max-cols-${count}`);
    expect(form.classList.contains('kx-form-layout-no-min-column-width')).toBe(isFixed);
    // Fields of one column share x, and fields of one line share y. With 2 columns, six fields
    // have 2 values of x, or 3 of y.
    const positions = [...form.querySelectorAll('kx-input-text')].map((field) => {
      const { x, y } = field.getBoundingClientRect();
      return direction === 'row' ? x : y;
    });
    // Each row has `count` fields, or each column has an equal share of them.
    expect(new Set(positions).size).toBe(direction === 'row' ? count : 6 / count);
  }
});
