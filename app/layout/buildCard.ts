import type { model } from 'vkcore';
import { say } from '../i18n/layouts.ts';
import type { KeyOf } from '../i18n/translate.ts';
import { iconMapping } from '../vocabulary/iconMapping.ts';
import { type FieldDefinition, type SectionDefinition, ViewTypes } from './definition.ts';
import { adaptToForm, buildField, readLayoutField } from './fieldTemplate.ts';
import type { FilledField, LayoutField } from './layoutField.ts';
import { type CardTemplate, type CollectionTemplate, isSlotName, type SlotName } from './layoutTemplate.ts';
import { isCollection, isForm, templateCodes } from './templateCodes.ts';

type TextKey = KeyOf<typeof say>;

type TypeDefinition = model.TypeDefinition;

/** Input for building the fields of a section. */
export interface CardSource {
  readonly viewType: string;
  readonly type: TypeDefinition;
  readonly findType: (objectType: string) => TypeDefinition | undefined;
}

/**
 * Returns the key of the record, or of the child collection's items. Empty if the type doesn't have this child
 * collection.
 */
function keyOf(type: TypeDefinition, childName: string | undefined): { readonly itemKey?: FilledField } {
  const name = childName ? type.children.get(childName)?.primaryKey : type.primaryKey;
  return name === undefined ? {} : { itemKey: { name } };
}

const recipients: ReadonlySet<string> = new Set(['To', 'CC', 'BCC']);

const labelsWithoutAttribute: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ['LeadName', 'labels.lead'],
  ['OpportunityName', 'labels.opportunity'],
]);
const labelsOfMessages: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ...labelsWithoutAttribute,
  ['AccountPartyUniqueName', 'labels.account'],
  ['To', 'labels.To'],
  ['CC', 'labels.CC'],
  ['BCC', 'labels.BCC'],
]);

/** Builds a form field that `buildField` can't build, since the object type has no attribute with its path. */
function buildFieldWithoutAttribute(
  definition: FieldDefinition,
  { type, viewType }: CardSource,
  isMessage: boolean,
): LayoutField {
  const { name } = definition;
  const attribute = type.getAttribute(name);
  const labelKey = (isMessage ? labelsOfMessages : labelsWithoutAttribute).get(name);
  const fieldFromLayout = readLayoutField(definition);
  const field: LayoutField = {
    ...fieldFromLayout,
    label: attribute?.label ?? (labelKey ? say(labelKey) : undefined),
    type: attribute?.type ?? 'string',
    isLov: false,
    ...(fieldFromLayout.rawDisplayType === 'selector' && { selectorReadOnly: false }),
    ...(isMessage && name === 'To' && { mandatory: true }),
    ...(isMessage &&
      recipients.has(name) && { icon: iconMapping.icons.email, rawDisplayType: 'multiEmail', isLov: true }),
  };
  if (viewType === ViewTypes.EDIT) adaptToForm(field);
  return field;
}

/** Forms of wrap-ups also contain fields of the interaction, and forms of messages also contain the recipients. */
function formField(definition: FieldDefinition, source: CardSource, childName?: string): LayoutField | undefined {
  const { viewType, type, findType } = source;
  const buildFieldOf = (owner: TypeDefinition | undefined) =>
    owner && buildField(viewType, definition, owner, childName);
  if (type.resourceName === 'wrapUps') {
    const interactions = findType('interactions');
    return (
      buildFieldOf(interactions) ??
      buildFieldOf(type) ??
      buildFieldWithoutAttribute(definition, { ...source, type: interactions ?? type }, false)
    );
  }
  const field = buildFieldOf(type);
  return (
    field ??
    (type.typeDef?.id === 'ConversationMessage' ? buildFieldWithoutAttribute(definition, source, true) : undefined)
  );
}

/** Builds a section with its fields one below the other. Forms may contain fields without an attribute. */
export function buildCollection(source: CardSource, { props, fields = [] }: SectionDefinition): CollectionTemplate {
  const { viewType, type } = source;
  const template = props?.template;
  const items = fields.flatMap((definition) => {
    const childName = definition.props?.childName ?? props?.childName;
    const field = isForm(template)
      ? formField(definition, source, childName)
      : buildField(viewType, definition, type, childName);
    return field ?? [];
  });
  if (items.length === 0) return { items };
  return {
    items,
    renderType: 'collection',
    ...keyOf(type, props?.childName),
    ...(template === templateCodes.proposal && props?.name && { name: props.name }),
  };
}

/** Whether the value comes from a record of another type, to which an item of the child collection refers. */
const isRelatedField = ({ props }: FieldDefinition) =>
  Boolean(props?.targetEntity && props.sourceKey && props.targetKey);

function buildSlot({ viewType, type, findType }: CardSource, definition: FieldDefinition, childName?: string) {
  if (!isRelatedField(definition)) {
    return buildField(viewType, definition, type, definition.props?.childName ?? childName);
  }
  const relatedType = findType(definition.props?.targetEntity ?? '');
  const field = relatedType && buildField(viewType, definition, relatedType);
  return field && Object.assign(field, { isM2MRelatedObjectField: true as const });
}

function buildSlots(source: CardSource, { props, fields = [] }: SectionDefinition): CardTemplate {
  const slots: Partial<Record<SlotName, LayoutField>> = {};
  for (const definition of fields) {
    const { itemType } = definition;
    if (!isSlotName(itemType)) continue;
    const field = buildSlot(source, definition, props?.childName);
    if (field) slots[itemType] = field;
  }
  return {
    ...slots,
    ...keyOf(source.type, props?.childName),
    ...(props?.childName && { child: { name: props.childName } }),
    ...(fields.some(isRelatedField) && { hasM2MRelatedFields: true }),
  };
}

/** Company news comes from an outside service, so no object type describes its fields. */
export function buildNews({ fields = [] }: SectionDefinition): CardTemplate {
  const slots: Partial<Record<SlotName, LayoutField>> = {};
  for (const { itemType, name, selectedDisplayType = 'text', showLabel = false, hidden = false } of fields) {
    if (isSlotName(itemType)) {
      slots[itemType] = { name, rawDisplayType: selectedDisplayType, showLabel, hidden, readonly: true };
    }
  }
  return slots;
}

/**
 * Whether none of the fields has a slot, which happens with styles that the app doesn't know. A card would then show no
 * fields at all.
 */
const hasNoSlots = ({ fields = [] }: SectionDefinition) =>
  fields.length > 0 && !fields.some(({ itemType }) => isSlotName(itemType));

/** Builds the fields of a section, as a card or as a list of fields depending on the section's style. */
export function buildCard(source: CardSource, section: SectionDefinition): CardTemplate | CollectionTemplate {
  const template = section.props?.template;
  if (template === templateCodes.companyNews) return buildNews(section);
  return isCollection(template) || hasNoSlots(section) ? buildCollection(source, section) : buildSlots(source, section);
}
