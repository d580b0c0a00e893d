import {
  attributeToPropertyName,
  eventListenerPropertyToEventType,
  isEventListenerProperty,
  propertyNameToAttribute,
  topLevelName,
} from '../elements/attributeNames.ts';
import { getExpressionInfo } from '../elements/expressionInfo.ts';
import type { BindingMetadata, PropertyMetadata, ProvideMetadata } from '../elements/metadata.ts';
import { getPropertyMetadata } from '../elements/propertyMetadata.ts';
import { getPropertiesForElementTag } from '../elements/registry.ts';
import type { ReadonlyObservable } from '../observable/index.ts';
import { type BindingContext, type Evaluator, evaluatorOf } from './expression/index.ts';
import type { ListenerPlan } from './listeners.ts';
import { getPropagationMetadataViaCache } from './propagation.ts';

export interface PropertyPlan {
  /** Name of the property. Nested properties have a dotted path. */
  readonly path: string;
  readonly topLevel: string;
  readonly metadata: PropertyMetadata;
  readonly evaluate: Evaluator;
  /** Expression that receives the element's own changes. */
  readonly target?: string;
  /** Name under which enclosing elements may provide the value. Undefined if the value comes from an attribute. */
  readonly consumed?: string;
}

/** Property whose value the element provides to the elements inside it. */
export interface ProvidingPlan {
  readonly name: string;
  readonly records: readonly ProvideMetadata[];
  readonly metadata: PropertyMetadata;
  readonly attribute: string;
  /** Text of the attribute: a value or an expression. */
  readonly text: string | undefined;
}

/** Bindings of a framework element, for one tag with certain attributes. */
export interface ComponentPlan {
  readonly properties: readonly PropertyPlan[];
  readonly listeners: readonly ListenerPlan[];
  readonly providing: readonly ProvidingPlan[];
  /** Properties that use values of enclosing elements while they have no attribute of their own, by path. */
  readonly consuming: ReadonlyMap<string, PropertyPlan>;
}

type Attributes = ReadonlyMap<string, string>;

/** Values provided by enclosing elements, by name. */
export type ProvidedValues = Readonly<Record<string, ReadonlyObservable<unknown>>>;

export function providedIn({ $provided }: BindingContext): ProvidedValues {
  return isProvided($provided) ? $provided : {};
}

function isProvided(value: unknown): value is ProvidedValues {
  return typeof value === 'object' && value !== null;
}

export function planComponent(localName: string, attributes: Attributes): ComponentPlan {
  const elementProperties = getPropertiesForElementTag(localName);
  const propagation =
    getPropagationMetadataViaCache(localName, elementProperties) ?? new Map<string, BindingMetadata>();
  const properties: PropertyPlan[] = [];
  const listeners: ListenerPlan[] = [];
  for (const [attribute, text] of attributes) {
    const { expr, downstreamOnly } = getExpressionInfo(text);
    if (!expr) continue;
    const path = attributeToPropertyName(attribute);
    const topLevel = topLevelName(path);
    const metadata = getPropertyMetadata(path, elementProperties);
    if (metadata) {
      const oneWayPlan = { path, topLevel, metadata, evaluate: evaluatorOf(expr) };
      // A nested property changes with the property that contains it.
      const isWrittenBack = metadata.writeback || elementProperties[topLevel]?.writeback;
      properties.push(isWrittenBack && !downstreamOnly ? { ...oneWayPlan, target: expr } : oneWayPlan);
    } else if (isEventListenerProperty(path)) {
      listeners.push({ attribute, type: eventListenerPropertyToEventType(path), evaluate: evaluatorOf(expr) });
    }
  }
  const providing: ProvidingPlan[] = [];
  const consuming = new Map<string, PropertyPlan>();
  for (const [name, { provide, consume }] of propagation) {
    const metadata = elementProperties[name];
    if (!metadata) continue;
    const attribute = propertyNameToAttribute(name);
    if (provide) providing.push({ name, records: provide, attribute, metadata, text: attributes.get(attribute) });
    if (consume) {
      const evaluate: Evaluator = (context) => providedIn(context)[consume.name];
      const plan = { path: name, topLevel: name, metadata, evaluate, consumed: consume.name };
      consuming.set(name, plan);
      if (!attributes.has(attribute)) properties.push(plan);
    }
  }
  return { properties, listeners, providing, consuming };
}
