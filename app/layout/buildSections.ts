/*
 * Turns a layout definition into section templates, in the order of its field sets.
 * `buildSections` sends a section that names a child collection to `buildChildSections`, which
 * looks up that collection's own layout, and hands the others to `buildSection`, which picks a
 * template kind from the section's props. Both rely on `buildCard.ts` for the fields. The object
 * type carries over from one section to the next, so the sections must be processed in order. The
 * helpers for child items also serve pages that show a single child.
 */
import { observable } from 'kxs/kxobservable';
import { log, type model } from 'vkcore';
import { say } from '../i18n/layouts.ts';
import { findTranslation } from '../i18n/translate.ts';
import { checkUserAccessPrivileges } from '../userAccess/userSettings.ts';
import { buildActions, delayDeletion, relabelDeletion } from './buildActions.ts';
import { buildCard, buildCollection, buildNews, type CardSource } from './buildCard.ts';
import { type ContextualAction, isEdit } from './contextualAction.ts';
import {
  type ActionDefinition,
  type FeatureLayouts,
  type FieldDefinition,
  type LayoutAction,
  type LayoutDefinition,
  type SectionDefinition,
  type SectionProps,
  ViewTypes,
} from './definition.ts';
import type { FieldSetTemplate } from './layoutTemplate.ts';
import { type Audience, selectLayout } from './select.ts';
import { templateCodes } from './templateCodes.ts';

type TypeDefinition = model.TypeDefinition;

/** Input for building all sections of a layout. */
export interface LayoutSource extends CardSource {
  /**
   * Stays the same when `buildSections` switches `type`, so actions are still built with this
   * name.
   */
  readonly objectType: string;
  readonly feature: FeatureLayouts;
  readonly actions: readonly ActionDefinition[];
  readonly audience: Audience;
}

/** Most child collections show all fields of their layout, even those with `rendered: false`. */
function selectShownFields(fields: readonly FieldDefinition[], childName: string): readonly FieldDefinition[] {
  if (childName === 'ActivityObjectives') return fields;
  // Only a literal `false` drops a field. One whose `rendered` is an expression stays in and keeps
  // that expression.
  if (childName === 'Address' || childName === 'ChildRevenue')
    return fields.filter(({ rendered }) => rendered !== false);
  // Replaces expressions as well as `false`, so no condition from the layout hides these fields
  // later.
  return fields.map((field) => ({ ...field, rendered: true }));
}

/** Returns a section of a child collection's layout, with the fields that this collection shows. */
export function readChildSection(section: SectionDefinition, childName: string): SectionDefinition {
  const { fields = [], props } = section;
  // `buildCard` reads `childName` from the props to find the key and the attributes in the child
  // collection instead of the record, so it is set even if the section had no props.
  return { ...section, props: { ...props, childName }, fields: selectShownFields(fields, childName) };
}

/**
 * Returns the type that has the child collection. Layouts of wrap-ups mix the collections of wrap-ups and interactions.
 */
function getTypeWithChild(childName: string, { type, findType }: CardSource): TypeDefinition {
  if (childName === 'InteractionParticipants') return findType('interactions') ?? type;
  if (childName === 'Attachments' && type.resourceName === 'interactions') return findType('wrapUps') ?? type;
  return type;
}

function describeChild(type: TypeDefinition, childName: string, props: SectionProps) {
  const { label, labelSingular } = type.children.get(childName) ?? {};
  // The label is the app's translation, else the label from the type, else the collection's name.
  // The `||` makes an empty label fall through too. Each call creates its own `hidden` observable,
  // so sections are hidden independently.
  return {
    name: childName,
    label: findTranslation(`related.${childName}`) ?? (label || childName),
    labelSingular: findTranslation(`related.${childName}_singular`) ?? (labelSingular || childName),
    isChild: true as const,
    isAttachmentType: type.getAttachmentTypeName() === childName,
    props,
    hidden: observable(false),
  };
}

/** Whether the app has a page or form for the items of a child collection, whatever their values. */
function hasItemScreen({ feature, audience, type }: LayoutSource, childName: string, viewType: string): boolean {
  if (childName === type.getAttachmentTypeName()) return true;
  if (['Note', 'notes'].includes(childName)) {
    const text = type.children.get(childName)?.attributes.get('NoteTxt');
    // Only an explicit `false` rules out the form. If the collection has no `NoteTxt` attribute,
    // the form counts as available.
    return viewType !== ViewTypes.EDIT || text?.getUpdatable() !== false;
  }
  return selectLayout(feature.children.get(childName) ?? [], viewType, audience, () => true) !== undefined;
}

const isJoin = (props: SectionProps | undefined) => props?.relationship === 'M2M';

/**
 * Returns the actions for the items of a child collection. If the items have no form, omits the actions that need one.
 */
export function buildItemActions(
  source: LayoutSource,
  { contextualActions = [] }: LayoutDefinition,
  childName: string,
): ContextualAction[] {
  // Searches the layouts of all views, not just the current one, because the section that marks
  // the collection as M2M may be in another view than the items.
  const isConnection = source.feature.views
    .flatMap(({ layouts }) => layouts.flatMap(({ fieldSets = [] }) => fieldSets))
    .some(({ props }) => props?.childName === childName && isJoin(props));
  const allowedActions = buildActions(contextualActions, source.actions, source.objectType, true);
  const formActions = source.viewType === ViewTypes.EDIT ? allowedActions.map(delayDeletion) : allowedActions;
  // Relabelling takes precedence: for connections, deletion isn't delayed even in a form.
  const actions = isConnection ? allowedActions.map(relabelDeletion) : formActions;
  // Without a form, "create", "edit" and "delete" shrink to "delete", or to "create" and "delete"
  // for connections.
  if (hasItemScreen(source, childName, ViewTypes.EDIT)) return actions;
  // Items that connect two records are created by selecting the other record.
  return actions.filter(({ name }) => !isEdit(name) && (name !== 'create' || isConnection));
}

/** Disables taps on items if the definition has no layout for the screen that they would open. */
function limitTaps(source: LayoutSource, props: SectionProps, childName: string): SectionProps {
  const isForm = source.viewType === ViewTypes.EDIT;
  // Outside forms, a tap on a connection leads to the other record, so the collection needs no
  // detail layout of its own.
  const opensRecord = !isForm && isJoin(props);
  const canOpen = opensRecord || hasItemScreen(source, childName, isForm ? ViewTypes.EDIT : ViewTypes.DETAIL);
  return canOpen ? props : { ...props, disableDrilldown: true };
}

function buildChildSections(source: LayoutSource, props: SectionProps, childName: string): readonly FieldSetTemplate[] {
  const { feature, audience, type } = source;
  // The section decides this, not the view of the parent: an inline collection uses its edit
  // layout, any other its list layout.
  const viewType = props.isInline ? ViewTypes.EDIT : ViewTypes.LIST;
  const layout = selectLayout(feature.children.get(childName) ?? [], viewType, audience);
  if (!layout) {
    log.VKCoreLogger.getLogger().warn(`ViewConstructor :: No layout for ${childName} of ${type.resourceName}`);
    return [];
  }
  // The feature may have a layout for a collection that this type lacks. The section is then left
  // out without a warning.
  if (!type.children.has(childName)) return [];
  return (layout.fieldSets ?? []).flatMap((fieldSet): readonly FieldSetTemplate[] => {
    if (!fieldSet.props) return [];
    const section = readChildSection(fieldSet, childName);
    const child = describeChild(type, childName, limitTaps(source, props, childName));
    const templateType = fieldSet.props.template ?? props.template;
    if (!props.isInline) {
      const template = buildCard(source, section);
      template.contextualActions = buildItemActions(source, layout, childName);
      return [{ kind: 'child', child, template, templateType }];
    }
    // Fields are built for editing whatever the parent's view is. The key goes into `child` here,
    // whereas cards keep it in the template.
    const { items, renderType, itemKey } = buildCollection({ ...source, viewType: ViewTypes.EDIT }, section);
    return [
      {
        kind: 'inlineChild',
        child: { ...child, ...(itemKey && { itemKey }) },
        items,
        ...(renderType && { renderType }),
        templateType,
      },
    ];
  });
}

/**
 * The first matching check wins, so their order matters: a section with `lumafact` becomes company
 * news even if it also has a `targetEntity`. Only company news, cards and collections receive
 * `cardActions`.
 */
function buildSection(
  source: LayoutSource,
  section: SectionDefinition,
  props: SectionProps,
  cardActions: readonly LayoutAction[] | undefined,
): FieldSetTemplate {
  const templateType = props.template;
  const actionsOfCard = cardActions && {
    contextualActions: buildActions(cardActions, source.actions, source.objectType),
  };
  if (props.lumafact) {
    const lumafact = { name: props.name, label: say('labels.accountNews'), props };
    return { kind: 'companyNews', ...buildNews(section), ...actionsOfCard, lumafact, templateType };
  }
  if (templateType === templateCodes.reports) {
    const reports = { label: say('home.REPORTS'), props };
    return { kind: 'reports', reports, reportConfigs: section.reportConfigs ?? [], templateType };
  }
  if (templateType === templateCodes.activityStream) {
    return { kind: 'activityStream', rendered: section.rendered, templateType };
  }
  if (props.targetEntity) {
    const createAccess = checkUserAccessPrivileges(props.targetEntity, 'create');
    return { kind: 'related', related: { name: props.targetEntity, props, createAccess }, templateType };
  }
  if (props.aggregation) {
    return { kind: 'counters', aggregation: true, fields: section.fields ?? [], templateType };
  }
  const card = buildCard(source, section);
  // `buildCollection` sets `items` even when no field could be built, so the presence of the key,
  // not its length, tells the two kinds apart.
  return 'items' in card
    ? { kind: 'collection', ...card, ...actionsOfCard, templateType }
    : { kind: 'card', ...card, ...actionsOfCard, templateType };
}

/** Builds the sections of a layout, in its order. If there are `cardActions`, every card offers them. */
export function buildSections(
  source: LayoutSource,
  { fieldSets = [] }: LayoutDefinition,
  cardActions?: readonly LayoutAction[],
): FieldSetTemplate[] {
  // Changes while the sections are processed. In a wrap-up layout, "InteractionParticipants"
  // switches it to interactions, the plain sections after it are built with that type, and a later
  // "Attachments" switches it back to wrap-ups.
  let { type } = source;
  return fieldSets.flatMap((section) => {
    const { props } = section;
    if (!props) return [];
    // A child section with `rendered: false` isn't expanded into its child layout and doesn't
    // switch the type.
    if (!props.childName || props.rendered === false) {
      return [buildSection({ ...source, type }, section, props, cardActions)];
    }
    type = getTypeWithChild(props.childName, { ...source, type });
    return buildChildSections({ ...source, type }, props, props.childName);
  });
}
