/*
 * Turns markup of the page into plain option items. The exported reader walks the direct children
 * of an element and calls itself for groups and nested lists, so the result keeps the order and
 * nesting of the markup.
 */
import type { OptionItem } from './optionItem.ts';
import '../kxoptgroup/optionGroup.ts';
import '../../widget/option/option.ts';

const isElement = <Tag extends keyof HTMLElementTagNameMap>(
  element: Element,
  ...tags: readonly Tag[]
): element is HTMLElementTagNameMap[Tag] => tags.some((tag) => tag === element.localName);

/**
 * Disables the group and everything in it at any depth, because a leaf carries no reference to its
 * group. Works on copies.
 */
const disable = (item: OptionItem): OptionItem => ({
  ...item,
  disabled: true,
  ...(item.children && { children: item.children.map(disable) }),
});

function readOption(option: HTMLElementTagNameMap['kx-option'] | HTMLOptionElement): OptionItem {
  const value = option.value ?? option.getAttribute('value');
  // Blank text falls through to the attribute and then to the value: value "7" without either gets
  // the label "7".
  return {
    value,
    label: option.textContent?.trim() || option.getAttribute('label') || String(value ?? ''),
    ...(option.disabled && { disabled: true }),
    ...(option.getAttribute('locked') === 'locked' && { locked: true }),
  };
}

/** Reads an `li`: an option with its value in "kx-data-value", or a group with its options in a `ul`. */
function readListItem(item: HTMLElement): OptionItem {
  const list = item.querySelector(':scope > ul');
  // Leaves out the nested list, so an item "Fruit" with a nested "Apple" is labelled "Fruit", not
  // "FruitApple".
  const ownText = [...item.childNodes].map((node) => (node === list ? '' : node.textContent)).join('');
  return {
    value: item.getAttribute('kx-data-value'),
    label: item.getAttribute('kx-data-label') ?? ownText.trim(),
    ...(list && { children: readDomOptions(list) }),
  };
}

/**
 * Reads options from the application's markup: `kx-option` and `kx-optgroup`, their native equivalents, or list items.
 */
export function readDomOptions(parent: Element): readonly OptionItem[] {
  return [...parent.children].flatMap((child) => {
    if (isElement(child, 'kx-option', 'option')) return [readOption(child)];
    if (isElement(child, 'li')) return [readListItem(child)];
    if (!isElement(child, 'kx-optgroup', 'optgroup')) return [];
    // An empty group still gets a children array, so it isn't taken for an option.
    const group = { value: null, label: child.label ?? '', children: readDomOptions(child) };
    return [child.disabled ? disable(group) : group];
  });
}
