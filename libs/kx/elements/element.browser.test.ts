/*
 * Checks what a single element declaration produces. The test compares its metadata and defaults
 * at run time, while the function at the end checks the derived element and widget types during
 * compilation. There, an expected error that doesn't occur fails the type check, so both accepted
 * and rejected uses are covered.
 */
import { BaseComponent, createWidget, defineWidget, type OptionsOf } from 'kxs/kxcomponentcore';
import { boolean, type ElementOf, element, number, oneOf, record, string } from 'kxs/kxelement';
import { expect, test } from 'vitest';

const gauge = element(
  'test-gauge',
  {
    value: number.writeback(),
    size: oneOf('small', 'large').or('small'),
    readonly: boolean.asOption('readOnly'),
    name: string.or('me').onInnerElement(),
    texts: record({ empty: string, full: string.or('Full') }),
    state: oneOf('calm', 'alert').readOnly().writeback(),
  },
  { methods: ['press', 'refresh'], events: { kxSelect: { bubbles: true } }, slots: ['', 'end'] },
);

class Gauge extends BaseComponent<OptionsOf<typeof gauge>> {
  /**
   * Returns 'truetrue' for press(2) if the size is 'large'.
   */
  press(times: number): string {
    return `${this.option('size') === 'large'}`.repeat(times);
  }
}

test('derives metadata and defaults from the declaration', () => {
  expect(gauge.metadata).toEqual({
    properties: {
      value: { type: 'number', writeback: true },
      size: { type: 'string', enumValues: ['small', 'large'], value: 'small' },
      readonly: { type: 'boolean', extension: { _OPTION: 'readOnly' } },
      name: { type: 'string', value: 'me', extension: { _COPY_TO_INNER_ELEM: true } },
      texts: {
        type: 'object',
        value: { full: 'Full' },
        properties: { empty: { type: 'string' }, full: { type: 'string', value: 'Full' } },
      },
      state: { type: 'string', enumValues: ['calm', 'alert'], readOnly: true, writeback: true },
    },
    methods: { press: {}, refresh: {} },
    events: { kxSelect: { bubbles: true } },
    slots: { '': {}, end: {} },
  });
  // The default 'me' of `name` is in the metadata but not here, because defaultsIn skips
  // properties that are copied to the inner element. `value`, `readonly` and `state` declare no
  // default, and `texts` contributes only `full`.
  expect(gauge.defaults).toEqual({ size: 'small', texts: { full: 'Full' } });
});

export type GaugeElement = ElementOf<typeof gauge, Gauge>;

/** Never called. The compiler checks the types in each line. */
export function check(shown: GaugeElement, widget: Gauge) {
  defineWidget(gauge, Gauge);
  // Compiles only if the result type comes from Gauge.press, since a method without a known
  // implementation returns unknown.
  const text: string = shown.press(2);
  shown.setProperties({ value: 5, size: 'large' });
  // Widgets use option names: `readOnly` instead of the element's `readonly`, and `select` for the
  // event `kxSelect`.
  widget.option({ readOnly: true, select: () => true });
  // @ts-expect-error
  createWidget(Gauge, shown, { size: 'large', sise: 'large' });
  // @ts-expect-error
  widget.option({ readonly: true });
  // @ts-expect-error
  widget.option('sise');
  // @ts-expect-error
  widget.option('size', 'huge');
  // @ts-expect-error
  shown.setProperties({ sise: 'large' });
  // @ts-expect-error
  shown.size = 'huge';
  // @ts-expect-error
  shown.state = 'calm';
  // @ts-expect-error
  shown.press('2');
  // @ts-expect-error
  defineWidget(element('test-other', {}, { methods: ['pres'] }), Gauge);
  return text;
}
