import { attributeToPropertyValue } from '../elements/coercion.ts';
import { getExpressionInfo } from '../elements/expressionInfo.ts';
import type { ProvideMetadata } from '../elements/metadata.ts';
import { type Observable, observable } from '../observable/index.ts';
import type { ProvidedValues, ProvidingPlan } from './componentPlan.ts';

/** Values that an element provides to the elements inside it. */
export class ElementProvidedValues {
  readonly #records = new Map<
    string,
    readonly { readonly metadata: ProvideMetadata; readonly value: Observable<unknown> }[]
  >();

  constructor(element: Element, plans: readonly ProvidingPlan[]) {
    for (const { name, records, metadata, attribute, text } of plans) {
      this.#records.set(
        name,
        records.map((record) => ({ metadata: record, value: observable(record.default) })),
      );
      if (text !== undefined && !getExpressionInfo(text).expr) {
        this.set(name, attributeToPropertyValue(element, attribute, text, metadata));
      }
    }
  }

  /** Updates the values that are provided from this property of the element. */
  set(name: string, propertyValue: unknown): void {
    for (const { metadata, value } of this.#records.get(name) ?? []) {
      const { transform = {} } = metadata;
      value.value = Object.hasOwn(transform, String(propertyValue)) ? transform[String(propertyValue)] : propertyValue;
    }
  }

  /** Returns these values combined with those of enclosing elements. */
  combineWith(outer: ProvidedValues): ProvidedValues {
    const own = [...this.#records.values()].flat();
    return { ...outer, ...Object.fromEntries(own.map(({ metadata, value }) => [metadata.name, value])) };
  }
}
