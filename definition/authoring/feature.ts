import { reportConfigs } from '../reports.ts';
import type { Attribute } from './attributes.ts';
import { type Card, cardStyles } from './card.ts';
import { actionIdFor, getCopiedAttributes } from './getCopiedAttributes.ts';
import type { ObjectType, Relation } from './objectType.ts';
import type { Collection } from './resource.ts';

type Attributes = Readonly<Record<string, Attribute>>;

interface Field {
  readonly name: string;
  readonly selectedDisplayType: string;
  /** Place on the card. */
  readonly itemType?: string;
  readonly hasScripts?: boolean;
  readonly hidden?: boolean;
  readonly groupName?: string;
  /** Avatars are only shown if this is true. */
  readonly rendered?: boolean;
  readonly props?: Readonly<Record<string, unknown>>;
}

/** Number of related records. */
interface RelatedCount {
  readonly name: string;
  readonly aggregationType: 'related';
  readonly targetEntity: string;
}

/** Group of fields. Its template determines the style. */
interface FieldSet {
  readonly id: string;
  readonly props: Readonly<Record<string, unknown>>;
  readonly fields: readonly (Field | RelatedCount)[];
  readonly reportConfigs?: typeof reportConfigs;
}

const field = (name: string, attributes: Attributes, display = attributes[name]?.display): Field => ({
  name,
  selectedDisplayType: display ?? 'text',
});

function cardFields({ avatar, places, shownAs }: Card, key: string, attributes: Attributes): readonly Field[] {
  const displays = new Map(Object.entries(shownAs ?? {}));
  const fields = Object.entries(places).map(([itemType, name]) => ({
    itemType,
    ...field(name, attributes, displays.get(itemType)),
  }));
  if (!avatar) return fields;
  const avatarField = {
    itemType: 'avatarItem',
    name: key,
    selectedDisplayType: 'avatar',
    rendered: true,
    props: { titleFieldName: avatar },
  };
  return [avatarField, ...fields];
}

/** Name of the child collection with a record's picture. It has no card of its own. */
const pictureCollection = 'PictureAttachment';

const collectionsOf = ({ children }: ObjectType['resource']) =>
  Object.entries(children).filter(([name]) => name !== pictureCollection);

/** Returns the field with a record's picture, if the type has pictures. */
function pictureOf({ resource, card }: ObjectType): readonly Field[] {
  const pictures = resource.children[pictureCollection];
  if (!pictures) return [];
  const props = { childName: pictureCollection, titleFieldName: card.avatar };
  return [{ name: pictures.key, selectedDisplayType: 'avatar', rendered: true, props }];
}

const keysOf = ({ sourceKey, targetKey, title, also = [] }: Relation) => [
  // Removes the name of the child collection from keys such as "OpportunityContact.PERPartyId".
  { sourceKey: sourceKey.replace(/^.*\./, ''), targetKey },
  ...(title ? [title, ...also] : also).map(([here, there]) => ({ sourceKey: here, targetKey: there })),
];

/**
 * Returns a selector if the attribute is the title of a related record. Users can open that record, or choose another.
 */
function selectorFor(name: string, related: readonly Relation[]): Field | undefined {
  const relation = related.find(({ title }) => title?.[0] === name);
  if (!relation) return undefined;
  return {
    name,
    selectedDisplayType: 'selector',
    props: { targetEntity: relation.name, fieldMapping: keysOf(relation) },
  };
}

/** Returns the form for these attributes. */
function formOf(
  attributes: Attributes,
  related: readonly Relation[],
  without: readonly string[],
  names: readonly string[] = Object.keys(attributes),
): FieldSet {
  const fields = names.flatMap((name): readonly Field[] => {
    const attribute = attributes[name];
    if (!attribute) return [field(name, attributes)];
    const { display, editedAs = display, updatable, hasScripts, isShownByScript, group } = attribute;
    if (editedAs === 'none' || without.includes(name)) return [];
    const selector = selectorFor(name, related);
    if (selector) return [{ ...selector, ...(hasScripts && { hasScripts }) }];
    if (updatable === false && !attribute.editedAs) return [];
    return [
      {
        ...field(name, attributes, editedAs),
        ...(hasScripts && { hasScripts }),
        ...(isShownByScript && { hidden: true }),
        ...(group && { groupName: group }),
      },
    ];
  });
  return { id: 'form', props: { template: cardStyles.form }, fields };
}

const view = (
  type: string,
  id: string,
  fieldSets: readonly FieldSet[],
  actions: readonly string[],
  conditions: Readonly<Record<string, string>> = {},
) => ({
  type,
  layouts: [
    {
      id,
      active: true,
      fieldSets,
      contextualActions: actions.map((action) => ({
        id: action,
        ...(conditions[action] && { rendered: conditions[action] }),
      })),
    },
  ],
});

const manyToManyThrough = (related: readonly Relation[], child: string) =>
  related.filter(({ type, sourceKey }) => type === 'm2m' && sourceKey.startsWith(`${child}.`));

/** Returns whether pages list the attribute among the facts. */
const isFact = ([, { display }]: readonly [string, Attribute]) => display !== 'none' && display !== 'attachment';

/** Returns the form for a child item. */
function childFormOf(name: string, { attributes, selectors = {} }: Collection, related: readonly Relation[]): FieldSet {
  const copiedFields = Object.values(selectors).flatMap(({ fieldMapping }) => fieldMapping);
  const copiedAttributes = copiedFields.map(({ sourceKey }) => sourceKey).filter((attribute) => !selectors[attribute]);
  const form = formOf(attributes, manyToManyThrough(related, name), copiedAttributes);
  return {
    ...form,
    fields: form.fields.map((formField) => {
      const selector = selectors[formField.name];
      if (!selector) return formField;
      const { proposed = [], fieldMapping, ...props } = selector;
      return {
        name: formField.name,
        selectedDisplayType: 'selector',
        props: { ...props, fieldMapping: [...fieldMapping, ...proposed] },
        ...('hasScripts' in formField && { hasScripts: true }),
      };
    }),
  };
}

function childFeature([name, collection]: readonly [string, Collection], related: readonly Relation[]) {
  const { card, key, attributes, actions: conditions = {} } = collection;
  const fields = cardFields(card, key, attributes);
  const fieldSet = { id: name, props: { template: card.style, childName: name }, fields };
  const facts = Object.entries(attributes)
    .filter(isFact)
    .map(([attribute]) => field(attribute, attributes));
  const page = [
    { id: 'head', props: { template: cardStyles.head, childName: name }, fields },
    { id: 'facts', props: { template: cardStyles.facts, childName: name }, fields: facts },
  ];
  // Attachments can't be edited.
  const actions = [...Object.keys(conditions), ...(card.style === cardStyles.attachment ? [] : ['edit']), 'delete'];
  return {
    name,
    views: [
      view('Mobile.List', `${name}List`, [fieldSet], ['create', ...actions], conditions),
      view('Mobile.Detail', `${name}Page`, page, actions, conditions),
      view('Mobile.Edit', `${name}Form`, [childFormOf(name, collection, related)], []),
    ],
  };
}

/** News about a company from the news service. */
const news: FieldSet = {
  id: 'Lumafact',
  props: { template: cardStyles.news, lumafact: true, name: 'Lumafact' },
  fields: [
    { itemType: 'primaryItem', name: 'source', selectedDisplayType: 'text' },
    { itemType: 'secondaryItem', name: 'title', selectedDisplayType: 'text' },
    { itemType: 'footerItem', name: 'daysAgo', selectedDisplayType: 'ageInDays' },
  ],
};

const invitationAnswer: FieldSet = {
  id: 'answer',
  props: { template: cardStyles.recurrence },
  fields: [
    { name: 'ResponseCode', selectedDisplayType: 'text' },
    { name: 'ShowTimeAs', selectedDisplayType: 'text' },
  ],
};

/** Returns the recurrence section of a record's form. */
const recurrenceOf = (names: readonly string[], attributes: Attributes): FieldSet => ({
  id: 'recurrence',
  props: { template: cardStyles.recurrence },
  fields: names.map((name) => field(name, attributes, attributes[name]?.type === 'integer' ? 'number' : 'text')),
});

const countersOf = (counted: readonly string[]): FieldSet => ({
  id: 'counters',
  props: { aggregation: true },
  fields: counted.map((name) => ({ name, aggregationType: 'related', targetEntity: name })),
});

const activityStream: FieldSet = {
  id: 'viewActivities',
  props: { template: cardStyles.activityStream },
  fields: [],
};

/** The server has an activity feed for all types with tasks. */
const hasActivityFeed = ({ related }: ObjectType) =>
  related.some(({ name, type }) => name === 'tasks' && type === '12m');

/** Child collections that every type has. They come last on a record's page, because they say the least about it. */
const commonChildren = ['Address', 'Note', 'Attachment'];

/** Returns a section with cards for each child collection. */
const childSetsOf = ({ resource, related }: ObjectType): readonly FieldSet[] =>
  collectionsOf(resource).map(([childName, child]) => ({
    id: childName,
    props: {
      template: child.card.style,
      childName,
      ...manyToManyThrough(related, childName).map((relation) => ({
        relationship: 'M2M',
        targetEntity: relation.name,
        fieldMapping: keysOf(relation),
      }))[0],
    },
    fields: [],
  }));

/**
 * Returns the child collections whose items can be created together with a record. Notes and files are added on the
 * record's page, and recipients have fields in the form.
 */
const formChildrenOf = (type: ObjectType) =>
  childSetsOf(type).filter(({ id }) => !['Note', 'Attachment', 'recipients'].includes(id));

/** Returns the sections of a record's page: top, facts, child items and related records. */
function pageOf(type: ObjectType, types: readonly ObjectType[]): readonly FieldSet[] {
  const {
    resource,
    card,
    alsoInHead,
    head = { places: { ...card.places, ...alsoInHead } },
    firstFacts,
    related,
    without,
    counted = [],
    reports = [],
    isInNews,
    hasProposal,
    canBeInvitation,
  } = type;
  const { key, attributes } = resource;
  // The head only has buttons for phone numbers and email addresses, so the facts list them too.
  const { phoneItem, mobileItem, emailItem, ...headTexts }: Readonly<Record<string, unknown>> = head.places;
  // The other parts of the address are among the facts, so the town has to be there, too.
  const headAttributes = Object.values(headTexts).filter((name) => name !== 'City');
  const [picture] = pictureOf(type);
  const headFields = cardFields({ ...card, ...head }, key, attributes).map((headField) => ({
    ...headField,
    ...(headField.itemType === 'avatarItem' ? picture : selectorFor(headField.name, related)),
  }));
  const facts = Object.keys(attributes).filter(
    (name) => attributes[name]?.display !== 'none' && ![...without, ...headAttributes].includes(name),
  );
  const isNumber = (name: string) => attributes[name]?.label === 'Number';
  const childSets = childSetsOf(type);
  const relatedSets = related
    .filter((relation) => relation.type === '12m')
    .map(({ name, label }) => {
      const target = types.find((other) => other.name === name);
      const fieldMapping = getCopiedAttributes(type, target);
      return {
        id: name,
        props: { template: cardStyles.plain, targetEntity: name, fieldMapping, ...(label && { label }) },
        fields: [],
      };
    });
  const isCommon = ({ id }: FieldSet) => commonChildren.includes(id);
  return [
    { id: 'head', props: { template: cardStyles.head }, fields: headFields },
    {
      id: 'facts',
      props: { template: cardStyles.facts },
      // Salespeople rarely need the server's number of a record.
      fields: [...new Set([...firstFacts, ...facts.filter((name) => !isNumber(name)), ...facts])].map(
        (name) => selectorFor(name, related) ?? field(name, attributes),
      ),
    },
    ...(hasActivityFeed(type) ? [activityStream] : []),
    ...(counted.length > 0 ? [countersOf(counted)] : []),
    ...childSets.filter((set) => !isCommon(set)),
    ...relatedSets,
    ...(canBeInvitation ? [invitationAnswer] : []),
    ...(isInNews ? [news] : []),
    ...(hasProposal ? [{ id: 'proposal', props: { template: cardStyles.proposal }, fields: [] }] : []),
    ...(reports.length > 0
      ? [
          {
            id: 'reports',
            props: { template: cardStyles.report },
            fields: [],
            reportConfigs: reportConfigs.filter(({ id }) => reports.includes(id)),
          },
        ]
      : []),
    ...childSets.filter(isCommon),
  ];
}

function searchViewsOf({ id, resource, display: [title], searchResult }: ObjectType) {
  if (!searchResult || !title) return [];
  const card = {
    ...searchResult,
    style: cardStyles.searchResult,
    places: { primaryItem: title, ...searchResult.places },
  };
  const fields = cardFields(card, resource.key, resource.attributes);
  return [view('Mobile.Search', `${id}Found`, [{ id: 'found', props: { template: card.style }, fields }], [])];
}

/** Whether users can create records of this type by themselves. */
const isCreatable = ({ resource, isSecondView, parentInForm }: ObjectType) =>
  resource.isWritable && !isSecondView && !parentInForm;

/**
 * Returns the layout of record pickers, where cards have three lines and the footers of search results. Leaves out the
 * amount of open deals, because the text that explains it would be missing.
 */
function pickerViewOf(type: ObjectType) {
  const { id, resource, card, searchResult } = type;
  const isUnclear = (place: string) => place === 'tertiaryItem' && card.shownAs?.tertiarySubItem === 'openDeals';
  const isLine = ([place]: readonly [string, string]) =>
    /^(primary|secondary|tertiary)Item$/.test(place) && !isUnclear(place);
  const footers = Object.entries(searchResult?.places ?? {}).filter(([place]) => /^footer\dItem$/.test(place));
  const places = Object.fromEntries([...Object.entries(card.places).filter(isLine), ...footers]);
  const fields = cardFields({ ...card, places }, resource.key, resource.attributes);
  const rowFieldSet = { id: 'row', props: { template: card.style }, fields };
  return view('Mobile.Picker', `${id}Picker`, [rowFieldSet], isCreatable(type) ? ['create'] : []);
}

/** Returns the feature of an object type: its settings, and the layouts of its screens. */
export function featureJson(type: ObjectType, types: readonly ObjectType[]) {
  const { id, name, resource, card, icon, isOnNavigator, related, without, parentInForm: parentType } = type;
  const actions = type.actions.map((action) => actionIdFor(type, action));
  const form = formOf(
    { ...parentType?.resource.attributes, ...resource.attributes },
    [...(parentType?.related ?? []), ...related],
    without,
    type.form,
  );
  const formSets = [
    { ...form, fields: [...pictureOf(type), ...form.fields] },
    ...(type.recurrence ? [recurrenceOf(type.recurrence, resource.attributes)] : []),
    ...formChildrenOf(type),
  ];
  const cardFieldSet = {
    id: 'card',
    props: { template: card.style },
    fields: cardFields(card, resource.key, resource.attributes),
  };
  return {
    id: name,
    name: `${name.charAt(0).toUpperCase()}${name.slice(1)}`,
    featureRestResource: name,
    icon,
    active: true,
    showOnNavigator: isOnNavigator,
    enableGlobalSearch: isOnNavigator && !type.isSecondView,
    views: [
      view(
        'Mobile.List',
        `${id}List`,
        [cardFieldSet],
        isCreatable(type) ? ['create', ...actions] : actions,
        type.actionConditions,
      ),
      pickerViewOf(type),
      view('Mobile.Detail', `${id}Page`, pageOf(type, types), actions, type.actionConditions),
      ...(resource.isWritable ? [view('Mobile.Edit', `${id}Form`, formSets, [])] : []),
      ...searchViewsOf(type),
    ],
    children: [
      ...collectionsOf(resource).map((child) => childFeature(child, related)),
      ...(type.isInNews ? [{ name: news.id, views: [view('Mobile.List', 'LumafactList', [news], [])] }] : []),
    ],
  };
}
