/*
 * Turns the attributes of an element inside a template into an object of property values.
 * `readProperties` parses the attributes once per template, and `resolveProperties` then evaluates
 * the result in a given context, each time an observable value that it read has changed.
 */
import { attributeToPropertyName } from '../elements/attributeNames.ts';
import { attributeToPropertyValue } from '../elements/coercion.ts';
import { getExpressionInfo } from '../elements/expressionInfo.ts';
import { getPropertyMetadata } from '../elements/propertyMetadata.ts';
import { withValueAt } from '../elements/valueAtPath.ts';
import type { DescribedElement } from '../kernel/templateEngine.ts';
import { computed, type ReadonlyObservable, unwrap } from '../observable/index.ts';
import { type BindingContext, type Evaluator, evaluatorOf } from './expression/index.ts';

type Properties = Readonly<Record<string, unknown>>;

interface DescribedProperty {
  readonly path: readonly string[];
  readonly evaluate: Evaluator;
}

/**
 * Reads the first element that matches `name`; without one the list is empty. Attributes without
 * metadata are skipped. A literal value is converted once here, so later results share it, while
 * an expression is kept as an evaluator.
 */
function readProperties({ template, name, properties }: DescribedElement): readonly DescribedProperty[] {
  const content = template instanceof HTMLTemplateElement ? template.content : template;
  const element = content.querySelector(name);
  return [...(element?.attributes ?? [])].flatMap((attribute) => {
    const path = attributeToPropertyName(attribute.name);
    const metadata = getPropertyMetadata(path, properties);
    if (!element || !metadata) return [];
    const { expr } = getExpressionInfo(attribute.value);
    const value = expr ? undefined : attributeToPropertyValue(element, attribute.name, attribute.value, metadata);
    return [{ path: path.split('.'), evaluate: expr ? evaluatorOf(expr) : () => value }];
  });
}

/**
 * The template alone is the key: the list made for the first `name` and `properties` serves later
 * calls with the same template. Weak keys let an entry go together with its template.
 */
const propertiesByTemplate = new WeakMap<Element, readonly DescribedProperty[]>();

/**
 * Returns the properties that a template sets on the element it describes. The result is updated when the values of the
 * template's expressions change.
 */
export function resolveProperties(element: DescribedElement, context: BindingContext): ReadonlyObservable<Properties> {
  const properties = propertiesByTemplate.get(element.template) ?? readProperties(element);
  propertiesByTemplate.set(element.template, properties);
  return computed(() => {
    const resolved: Record<string, unknown> = {};
    for (const { path, evaluate } of properties) {
      const evaluated = unwrap(evaluate(context));
      const value = element.validate ? element.validate(path, evaluated) : evaluated;
      // The path `['a', 'b']` gives the name `a` and the inner path `['b']`. The value is combined
      // with what earlier attributes set in `a`, so `a.b` and `a.c` share one object. A later
      // attribute for `a` itself replaces that object.
      const [name = '', ...innerPath] = path;
      resolved[name] = innerPath.length > 0 ? withValueAt(resolved[name], innerPath, value) : value;
    }
    return resolved;
  });
}
