/** Attributes that every HTML element has, with the names of their properties. */
const properties: Readonly<Record<string, string>> = {
  accesskey: 'accessKey',
  autocapitalize: 'autocapitalize',
  autofocus: 'autofocus',
  class: 'className',
  contenteditable: 'contentEditable',
  dir: 'dir',
  draggable: 'draggable',
  enterkeyhint: 'enterKeyHint',
  hidden: 'hidden',
  id: 'id',
  inert: 'inert',
  inputmode: 'inputMode',
  is: 'is',
  itemid: 'itemId',
  itemprop: 'itemProp',
  itemref: 'itemRef',
  itemscope: 'itemScope',
  itemtype: 'itemType',
  lang: 'lang',
  nonce: 'nonce',
  part: 'part',
  popover: 'popover',
  role: 'role',
  slot: 'slot',
  spellcheck: 'spellcheck',
  style: 'style',
  tabindex: 'tabIndex',
  title: 'title',
  translate: 'translate',
};

/**
 * Inverse of the table, such as tabIndex to tabindex. It works because no two attributes share a
 * property; otherwise the later one would win.
 */
const attributeOf = new Map(Object.entries(properties).map(([attribute, property]) => [property, attribute]));
/**
 * Unlike a plain object, a map doesn't find inherited names such as constructor.
 */
const propertyOf = new Map(Object.entries(properties));

/**
 * Compares exactly, so names must be in lower case: tabindex is found, tabIndex isn't.
 */
export function isGlobalOrData(attribute: string): boolean {
  return propertyOf.has(attribute) || attribute.startsWith('data-') || attribute.startsWith('aria-');
}

/**
 * Names without an entry come back unchanged: className gives class, but value stays value.
 */
export function getGlobalAttrForProp(property: string): string {
  return attributeOf.get(property) ?? property;
}

export function getGlobalPropForAttr(attribute: string): string {
  return propertyOf.get(attribute) ?? attribute;
}
