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
const choiceDisplayTypes: ReadonlySet<string> = new Set([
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
const markDisplayTypes: ReadonlySet<string> = new Set(['primary', 'owner', 'critical', 'canceled']);

/** The server doesn't declare these fields as mandatory, but rejects records without them. */
const mandatoryInInteractions: ReadonlySet<string> = new Set(['StartTime', 'ResolutionCd']);

/** Returns the field as defined in the layout, before the properties of its attribute are added. */
export function readLayoutField(definition: FieldDefinition): LayoutField {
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
  if (isLov && !choiceDisplayTypes.has(rawDisplayType) && !markDisplayTypes.has(rawDisplayType))
    field.rawDisplayType = 'selectOne';
  // Only lists show dates in this format.
  if (rawDisplayType === 'monthDateYearLong') field.rawDisplayType = 'date';
}

function getLineCount({ properties }: Attribute): number | undefined {
  const height = Number(properties.DISPLAYHEIGHT);
  return Number.isInteger(height) && height > 1 ? height : undefined;
}

function getListProperties(type: TypeDefinition, path: string, attribute: Attribute) {
  const [mapping] = attribute.lov?.attributeMap ?? [];
  return {
    isParentLov: type.isParentLov(path),
    parentLovName: attribute.getParentLov(),
    meaningAttribute: attribute.lov?.displayAttributes[0] ?? 'Meaning',
    lookupAttribute: mapping?.source ?? 'LookupCode',
    nullable: attribute.nullable,
  };
}

/** Types of attributes that are also names of display types. */
const attributeDisplayTypes: ReadonlySet<string> = new Set(['attachment', 'date', 'datetime']);

/** The app's own styles take precedence over the attribute, and the attribute over the layout. */
function displayTypeOf(attribute: Attribute, style: FieldStyle | undefined): string | undefined {
  return (
    findMark(attribute.name) ??
    style?.displayType ??
    (attribute.properties.AttributeType === 'Currency' ? 'currency' : undefined) ??
    (attributeDisplayTypes.has(attribute.type) ? attribute.type : undefined)
  );
}

function getStyleProperties(style: FieldStyle | undefined): Partial<LayoutField> {
  if (!style) return {};
  const { alternateFieldName, alternateTitleFieldName, overriderFieldName, overriderFieldDisplayType } = style;
  return {
    ...(alternateFieldName && { alternateFieldName }),
    ...(alternateTitleFieldName && { alternateTitleFieldName }),
    ...(overriderFieldName && { overriderFieldName }),
    ...(overriderFieldDisplayType && { overriderFieldDisplayType }),
    ...(style.useAlternateStringValue && { useAlternateStringValue: true }),
    ...(style.bucketize && { bucketize: true }),
    ...(style.pastWhen && { pastWhen: style.pastWhen }),
    ...(style.plannedWhen && { plannedWhen: style.plannedWhen }),
    ...(style.startField && { startField: style.startField }),
  };
}

/** Refines the display type, based on the field's name and the server's type of the attribute. */
function refineDisplayType(field: LayoutField, attribute: Attribute): Partial<LayoutField> {
  const { name, rawDisplayType, attributeType, isLov } = field;
  if (markDisplayTypes.has(rawDisplayType)) return { isLov: false };
  const isCheckbox = rawDisplayType === 'boolean' && attributeType === 'Checkbox';
  if (isCheckbox || name.toLowerCase().endsWith('flag')) return { rawDisplayType: 'boolean' };
  if (isLov || rawDisplayType === 'selector') return {};
  const contactKind = findContactKind(name);
  if (contactKind && !(contactKind === 'email' && attributeType === 'Clob')) {
    return { rawDisplayType: contactKind, icon: iconMapping.icons[contactKind] };
  }
  if (attribute.type.toLowerCase() === 'date') return { icon: iconMapping.icons.date };
  return rawDisplayType === 'percent' && attributeType !== 'Percentage' ? { rawDisplayType: 'percentInt' } : {};
}

/**
 * Returns whether users can change a selector, and whether it's mandatory. That depends on the attribute that the
 * selector writes, which isn't the one that it shows.
 */
function getSelectorProperties(
  { name, props }: FieldDefinition,
  type: TypeDefinition,
  prefix: string,
): Partial<LayoutField> {
  const sourceKey = props?.fieldMapping?.[0]?.sourceKey;
  const writtenAttribute = sourceKey === undefined ? undefined : type.getAttribute(prefix + sourceKey);
  if (writtenAttribute) return { selectorReadOnly: !writtenAttribute.updatable, mandatory: writtenAttribute.mandatory };
  const message = `ViewConstructor :: Error getting field id to set mandatory for field : ${name}`;
  log.VKCoreLogger.getLogger().error(message);
  return { selectorReadOnly: true };
}

/** Values of a profile option that forbid typed values in the pickers of one object type. */
const freeFormOptionValues: Readonly<Record<string, string | undefined>> = { leads: 'lead', deals: 'deal' };

function acceptsTypedValues(objectType: string, { name, updatable }: Attribute): boolean {
  // The server would ignore the typed name.
  if (!updatable || !findFieldStyle(objectType, name)?.freeFormPicker) return false;
  const disabledFor = getUserProfileOption(Constants.DISABLE_FREEFORM_PICKER_PROFILE_OPTION);
  return disabledFor !== 'both' && disabledFor !== freeFormOptionValues[objectType];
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
  const noOfLines = getLineCount(attribute);
  const fieldFromLayout = readLayoutField(definition);
  // Fields with choices must not become multi-line text. They would lose the choices, or accept only one value instead
  // of several.
  const isMultiLine = noOfLines !== undefined && !choiceDisplayTypes.has(fieldFromLayout.rawDisplayType);
  const rawDisplayType =
    displayTypeOf(attribute, style) ?? (isMultiLine ? 'multiLineText' : fieldFromLayout.rawDisplayType);
  const isInteraction = resourceName === 'interactions' || resourceName === 'wrapUps';
  const attributeProperties: Partial<LayoutField> = {
    rawDisplayType,
    label: attribute.label,
    mandatory: attribute.mandatory || (isInteraction && mandatoryInInteractions.has(path)),
    mandatoryInConversation: attribute.mandatoryInConversation,
    hasDefaultValueExpression: attribute.hasDefaultValueExpression,
    // The attribute of an avatar is a key, which is never updatable. The picture can still be changed.
    readonly: !attribute.updatable && rawDisplayType !== 'avatar',
    defaultValue: attribute.defaultValue,
    type: attribute.type,
    attributeType: attribute.properties.AttributeType,
    displayHeight: attribute.properties.DISPLAYHEIGHT,
    isLov: attribute.isLov,
  };
  // Adds everything to the existing object, since spreading it into a new one would take a hundred times as long.
  const field = Object.assign(
    fieldFromLayout,
    attributeProperties,
    noOfLines && { noOfLines },
    attribute.isLov && getListProperties(type, path, attribute),
    attribute.type === 'datetime' && { dateOnly: observable(false) },
    rawDisplayType === 'currency' && { currencyField: style?.currencyField ?? 'CurrencyCode' },
    getStyleProperties(style),
    definition.selectedDisplayType === 'selector' && getSelectorProperties(definition, type, prefix),
    acceptsTypedValues(resourceName, attribute) && { enabledFreeFormSelector: true },
  );
  // Must run before `adaptToForm`, which would turn flags with a list of values into choices.
  const refinements = refineDisplayType(field, attribute);
  if (viewType === ViewTypes.EDIT) adaptToForm(field);
  return Object.assign(field, refinements);
}
