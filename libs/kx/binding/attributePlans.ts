/*
 * Takes bound attributes and listeners off an element and turns them into plans, so that their
 * texts are parsed once and not for each copy of a view. For an attribute with a colon,
 * planAttribute gets the rest of the name and chooses the plan class, and evaluatorFor supplies
 * the function that the plan evaluates. Attributes with "on-" become listener plans, or are
 * dropped if they have no expression.
 */
import { attributeToPropertyName, eventListenerPropertyToEventType } from '../elements/attributeNames.ts';
import { coerceValue } from '../elements/coercion.ts';
import { isValidCustomElementName } from '../elements/elementNames.ts';
import { getExpressionInfo } from '../elements/expressionInfo.ts';
import {
  type AttributePlan,
  ClassPlan,
  FieldStatePlan,
  PlainAttributePlan,
  StylePlan,
  WholeStylePlan,
} from './attributes.ts';
import { type Evaluator, evaluatorOf } from './expression/index.ts';
import type { ListenerPlan } from './listeners.ts';
import { isCodeAttribute } from './scriptLinks.ts';

/** Returns the evaluator for the text of an attribute. Text without an expression always has the same value. */
export function evaluatorFor(text: string, parse: (text: string) => unknown = (same) => same): Evaluator {
  const { expr } = getExpressionInfo(text);
  if (expr) return evaluatorOf(expr);
  const value = parse(text);
  return () => value;
}

function planAttribute(element: Element, name: string, text: string): AttributePlan {
  if (name === 'class') {
    // The ":class" attribute is already removed here, so this looks for a plain class attribute. A
    // custom element counts as having other classes, and ClassPlan then adds and removes single
    // names instead of replacing the whole attribute.
    const hasNoOtherClasses = !element.hasAttribute(name) && !isValidCustomElementName(element.localName);
    return new ClassPlan(
      evaluatorFor(text, (value) => coerceValue(element, name, value, 'any')),
      hasNoOtherClasses,
    );
  }
  if (name === 'style')
    return new WholeStylePlan(evaluatorFor(text, (value) => coerceValue(element, name, value, 'object')));
  if (name.startsWith('style.')) return new StylePlan(name.slice('style.'.length), evaluatorFor(text));
  if (isCodeAttribute(name)) throw new Error(`The attribute "${name}" contains code and can't be bound`);
  // Has to come before the general case: ":value" on an input must set the property, while on
  // other elements such as a div it becomes an attribute.
  if (FieldStatePlan.isFor(element, name)) return new FieldStatePlan(name, evaluatorFor(text));
  return new PlainAttributePlan(name, evaluatorFor(text));
}

/** Removes the attributes that begin with a colon from an element, and returns their plans. */
export function takeAttributePlans(element: Element): readonly AttributePlan[] {
  const bound = [...element.attributes].filter(({ name }) => name.startsWith(':'));
  if (bound.length === 0) return [];
  // Checked before the loop below removes anything, so the element keeps its attributes when this
  // throws.
  if (element.hasAttribute(':style') && bound.some(({ name }) => name.startsWith(':style.'))) {
    throw new Error(
      `Cannot have both style and style.* data bound attributes on ${element.tagName.toUpperCase()} with id ${element.id}`,
    );
  }
  return bound.map(({ name, value }) => {
    // Removing while going through the attributes works because "bound" is an array, not the live
    // collection.
    element.removeAttribute(name);
    return planAttribute(element, name.slice(1), value);
  });
}

/**
 * Removes the "on-" attributes from a plain element, and returns plans for those with an expression. Other texts can't
 * refer to a listener.
 */
export function takeListenerPlans(element: Element): readonly ListenerPlan[] {
  const bound = [...element.attributes].filter(({ name }) => name.startsWith('on-'));
  return bound.flatMap(({ name, value }) => {
    element.removeAttribute(name);
    const { expr } = getExpressionInfo(value);
    const type = eventListenerPropertyToEventType(attributeToPropertyName(name));
    return expr ? [{ attribute: name, type, evaluate: evaluatorOf(expr) }] : [];
  });
}
