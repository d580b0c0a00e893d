/*
 * Turns a resource definition into a plain object that describes its endpoint, attributes, child
 * collections and the requests it accepts. `resourceJson` is the entry point and hands each child
 * to `collectionJson`; both use `attributeJson` for the attributes and `listLinks` for the lists
 * of values. An attribute with choices therefore appears twice, as a `lov` entry and as a link,
 * and the two match only by name.
 */
import type { Attribute } from './attributes.ts';
import type { Collection, Resource } from './resource.ts';

/** URL of the records on the server to which the user is signed in. */
const serviceUrl = `https://\${host}:\${port}/crmRestApi/resources/latest`;

const json = ['application/json'];
const get = { name: 'get', method: 'GET', responseType: json };
const create = { name: 'create', method: 'POST', requestType: json, responseType: json };
const update = { name: 'update', method: 'PATCH', requestType: json, responseType: json };
const remove = { name: 'delete', method: 'DELETE' };

/**
 * Shared by `attributeJson` and `listLinks`, so that `childRef` equals the name of a link. For
 * `Status`, both are `StatusLOV`.
 */
const listNameOf = (attribute: string) => `${attribute}LOV`;

/**
 * Settings are left out only when undefined, so `updatable: false` or a default of 0 is kept. If
 * the choices depend on another attribute, the attribute's own `properties` are dropped.
 */
function attributeJson([name, attribute]: readonly [string, Attribute]) {
  const { type, label, mandatory, updatable, defaultValue, choices, properties } = attribute;
  return {
    name,
    type,
    label,
    ...(mandatory !== undefined && { mandatory }),
    ...(updatable !== undefined && { updatable }),
    ...(defaultValue !== undefined && { defaultValue }),
    ...(choices && {
      lov: {
        childRef: listNameOf(name),
        childRefForCreate: listNameOf(name),
        attributeMap: [{ source: 'LookupCode', target: name }],
        displayAttributes: ['Meaning'],
      },
    }),
    ...(choices?.dependsOn
      ? { properties: { CascadingParentChoiceList: choices.dependsOn, Dependencies: choices.dependsOn } }
      : properties && { properties }),
  };
}

/**
 * Returns the URL of a list of values. All lists are in one resource, and are requested by name. `parent` selects a
 * part of the list.
 */
export const listUrl = (list: string, parent?: string) =>
  `${serviceUrl}/lookups?finder=LookupsByType;LookupType=${list}${parent ? `,ParentCode=${parent}` : ''}`;

function listLinks(attributes: Collection['attributes']) {
  return Object.entries(attributes).flatMap(([name, { choices }]) => {
    if (!choices) return [];
    // The parent's name stays in braces as a placeholder: if `dependsOn` is `Country`, the URL
    // ends in `,ParentCode={Country}`. Without a parent, that part is missing.
    const href = listUrl(choices.list, choices.dependsOn && `{${choices.dependsOn}}`);
    return { rel: 'lov', name: listNameOf(name), kind: 'collection', href };
  });
}

/**
 * Collections have no `isWritable`, so their items can be created, changed and deleted even if the
 * parent resource is read-only.
 */
function collectionJson({ labels: [labelSingular, label], key, attributes }: Collection) {
  return {
    label,
    labelSingular,
    attributes: Object.entries(attributes).map(attributeJson),
    collection: {
      actions: [get, create],
      links: listLinks(attributes),
      finders: [{ name: 'PrimaryKey', attributes: [{ name: key }] }],
    },
    item: { actions: [get, update, remove] },
  };
}

export function resourceJson(resource: Resource) {
  const { name, labels, key, attributes, children, finders, isWritable, methods = [] } = resource;
  const [labelSingular, label] = labels;
  // `name` must come after the spread, or each method would be called "create".
  const methodActions = methods.map((method) => ({
    ...create,
    name: method,
    endpoint: `${serviceUrl}/${name}/action/${method}`,
  }));
  // Methods are listed only if the resource is writable. A finder named `PrimaryKey` in the
  // definition would replace the default one.
  return {
    endpoint: `${serviceUrl}/${name}`,
    label,
    labelSingular,
    attributes: Object.entries(attributes).map(attributeJson),
    children: Object.fromEntries(
      Object.entries(children).map(([child, childCollection]) => [child, collectionJson(childCollection)]),
    ),
    collection: {
      actions: isWritable ? [get, create, ...methodActions] : [get],
      links: listLinks(attributes),
      finders: Object.entries({ PrimaryKey: [key], ...finders }).map(([finder, names]) => ({
        name: finder,
        attributes: names.map((attribute) => ({ name: attribute })),
      })),
    },
    item: { actions: isWritable ? [get, update, remove] : [get] },
  };
}
