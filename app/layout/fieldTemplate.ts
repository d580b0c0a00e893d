import { observable } from 'kxs/kxobservable';
import { log, type model } from 'vkcore';
import { getUserProfileOption } from '../userAccess/userSettings.ts';
import { iconMapping } from '../vocabulary/iconMapping.ts';
import { Constants } from '../vocabulary/index.ts';
import { type FieldDefinition, ViewTypes } from './definition.ts';
import { findContactKind, findMark } from './fieldKinds.ts';
import { type FieldStyle, findFieldStyle } from './fieldStyles.ts';
import type { LayoutField } from './layoutField.ts';

type Attribute = model.Attribute;
type TypeDefinition = model.TypeDefinition;

/** Display types that let users choose a value in a form. */
const choosers: ReadonlySet<string> = new Set([
  'multiEmail',
  'multiSelectTag',
  'selectMany',
  'selectOne',
  'selectOrdered',
  'selectTag',
  'selector',
  'textSelect',
]);

/** Flags that are shown as a mark instead of yes or no. */
const marks: ReadonlySet<string> = new Set(['primary', 'owner', 'critical']);

/** The server doesn't declare these fields as mandatory, but rejects records without them. */
const mandatoryInInteractions: ReadonlySet<string> = new Set(['StartTime', 'ResolutionCd']);

/** Returns the field as defined in the layout, without the facts from its attribute. */
export function plainField(definition: FieldDefinition): LayoutField {
  const {
    name,
    selectedDisplayType = 'text',
    showLabel = false,
    hidden = false,
    rendered,
    groupName,
    props,
  } = definition;
  return {
    name,
    rawDisplayType: selectedDisplayType,
    showLabel,
    hidden,
    ...(rendered !== undefined && { rendered }),
    ...(groupName && { groupName }),
    ...(definition.hasScripts && { hasScripts: true }),
    // Copied, since forms store the validation state in it.
    ...(props && { props: { ...props } }),
  };
}

/** Adapts a field to forms: fields with a list of values offer choices there, whatever display type the layout has. */
export function adaptToForm(field: LayoutField): void {
  const { isLov, rawDisplayType } = field;
  if (isLov && !choosers.has(rawDisplayType) && !marks.has(rawDisplayType)) field.rawDisplayType = 'selectOne';
  // Only lists show dates in this format.
  if (rawDisplayType === 'monthDateYearLong') field.rawDisplayType = 'date';
}

function linesOf({ properties }: Attribute): number | undefined {
  const height = Number(properties.DISPLAYHEIGHT);
  return Number.isInteger(height) && height > 1 ? height : undefined;
}

function listFacts(type: TypeDefinition, path: string, attribute: Attribute) {
  const [mapping] = attribute.lov?.attributeMap ?? [];
  return {
    isParentLov: type.isParentLov(path),
    parentLovName: attribute.getParentLov(),
    meaningAttribute: attribute.lov?.displayAttributes[0] ?? 'Meaning',
    lookupAttribute: mapping?.source ?? 'LookupCode',
    nullable: attribute.nullable,
  };
}

const ownDisplayTypes: ReadonlySet<string> = new Set(['attachment', 'date', 'datetime']);

/** The app's own styles take precedence over the attribute, and the attribute over the layout. */
function displayTypeOf(attribute: Attribute, style: FieldStyle | undefined): string | undefined {
  return (
    findMark(attribute.name) ??
    style?.displayType ??
    (attribute.properties.AttributeType === 'Currency' ? 'currency' : undefined) ??
    (ownDisplayTypes.has(attribute.type) ? attribute.type : undefined)
  );
}

function styleFacts(style: FieldStyle | undefined): Partial<LayoutField> {
  if (!style) return {};
  const { alternateFieldName, alternateTitleFieldName, overriderFieldName, overriderFieldDisplayType } = style;
  return {
    ...(alternateFieldName && { alternateFieldName }),
    ...(alternateTitleFieldName && { alternateTitleFieldName }),
    ...(overriderFieldName && { overriderFieldName }),
    ...(overriderFieldDisplayType && { overriderFieldDisplayType }),
    ...(style.useAlternateStringValue && { useAlternateStringValue: true }),
    ...(style.bucketize && { bucketize: true }),
  };
}

/** Refines the display type, based on the field's name and the server's type of the attribute. */
function refineKind(field: LayoutField, attribute: Attribute): Partial<LayoutField> {
  const { name, rawDisplayType, attributeType, isLov } = field;
  if (marks.has(rawDisplayType)) return { isLov: false };
  const isCheckbox = rawDisplayType === 'boolean' && attributeType === 'Checkbox';
  if (isCheckbox || name.toLowerCase().endsWith('flag')) return { rawDisplayType: 'boolean' };
  if (isLov || rawDisplayType === 'selector') return {};
  const reach = findContactKind(name);
  if (reach && !(reach === 'email' && attributeType === 'Clob')) {
    return { rawDisplayType: reach, icon: iconMapping.icons[reach] };
  }
  if (attribute.type.toLowerCase() === 'date') return { icon: iconMapping.icons.date };
  return rawDisplayType === 'percent' && attributeType !== 'Percentage' ? { rawDisplayType: 'percentInt' } : {};
}

/**
 * A selector writes to a different attribute than it shows. That attribute determines whether the field is read-only or
 * mandatory.
 */
function selectorFacts({ name, props }: FieldDefinition, type: TypeDefinition, prefix: string): Partial<LayoutField> {
  const sourceKey = props?.fieldMapping?.[0]?.sourceKey;
  const written = sourceKey === undefined ? undefined : type.getAttribute(prefix + sourceKey);
  if (written) return { selectorReadOnly: !written.updatable, mandatory: written.mandatory };
  const message = `ViewConstructor :: Error getting field id to set mandatory for field : ${name}`;
  log.VKCoreLogger.getLogger().error(message);
  return { selectorReadOnly: true };
}

const freeFormOptions: Readonly<Record<string, string | undefined>> = { leads: 'lead', deals: 'deal' };

function takesFreeForm(objectType: string, name: string): boolean {
  if (!findFieldStyle(objectType, name)?.freeFormPicker) return false;
  const disabled = getUserProfileOption(Constants.DISABLE_FREEFORM_PICKER_PROFILE_OPTION);
  return disabled !== 'both' && disabled !== freeFormOptions[objectType];
}

/**
 * Returns how a field is shown and edited, except for everything that depends on a record. Undefined if the type, or
 * its child collection, doesn't have the attribute.
 */
export function buildField(
  viewType: string,
  definition: FieldDefinition,
  type: TypeDefinition,
  childName?: string,
): LayoutField | undefined {
  const prefix = childName ? `${childName}.` : '';
  const path = prefix + definition.name;
  const attribute = type.getAttribute(path);
  if (!attribute) return undefined;

  const { resourceName } = type;
  const style = findFieldStyle(resourceName, path);
  const noOfLines = linesOf(attribute);
  const plain = plainField(definition);
  // Fields with choices must not become multi-line text. They would lose the choices, or accept only one value instead
  // of several.
  const isTall = noOfLines !== undefined && !choosers.has(plain.rawDisplayType);
  const rawDisplayType = displayTypeOf(attribute, style) ?? (isTall ? 'multiLineText' : plain.rawDisplayType);
  const isInteraction = resourceName === 'interactions' || resourceName === 'wrapUps';
  const facts: Partial<LayoutField> = {
    rawDisplayType,
    label: attribute.label,
    mandatory: attribute.mandatory || (isInteraction && mandatoryInInteractions.has(path)),
    mandatoryInConversation: attribute.mandatoryInConversation,
    hasDefaultValueExpression: attribute.hasDefaultValueExpression,
    // The attribute of an avatar is a key, which is never updatable. The picture can still be changed.
    readonly: !attribute.updatable && rawDisplayType !== 'avatar',
    type: attribute.type,
    attributeType: attribute.properties.AttributeType,
    displayHeight: attribute.properties.DISPLAYHEIGHT,
    isLov: attribute.isLov,
  };
  // Spreading all this into a new object would take a hundred times as long.
  const field = Object.assign(
    plain,
    facts,
    noOfLines && { noOfLines },
    attribute.isLov && listFacts(type, path, attribute),
    attribute.type === 'datetime' && { dateOnly: observable(false) },
    rawDisplayType === 'currency' && { currencyField: style?.currencyField ?? 'CurrencyCode' },
    styleFacts(style),
    definition.selectedDisplayType === 'selector' && selectorFacts(definition, type, prefix),
    takesFreeForm(resourceName, definition.name) && { enabledFreeFormSelector: true },
  );
  // Must run before `adaptToForm`, which would turn flags with a list of values into choices.
  const kind = refineKind(field, attribute);
  if (viewType === ViewTypes.EDIT) adaptToForm(field);
  return Object.assign(field, kind);
}
