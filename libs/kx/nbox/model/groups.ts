import type { GroupAttribute, NBoxMarker, NBoxNodeOptions, NBoxOptions } from '../nboxOptions.ts';

/** A group of nodes, which is shown as a bubble. */
export interface NBoxGroup {
  /** Starts with the cell if groups belong to cells, since other cells may have a group of the same category. */
  readonly id: string;
  readonly category: string;
  readonly cell: number | undefined;
  /** Indexes of the members among all nodes. */
  readonly members: readonly number[];
  readonly isOther: boolean;
}

/**
 * Returns the categories by which a node is grouped. If the application doesn't set any, they describe the node's
 * appearance, such as "color:red".
 */
export function getGroupCategories(
  node: NBoxNodeOptions,
  attributes: readonly GroupAttribute[] = [],
): readonly string[] {
  const { groupCategory, _groupCategories, color, indicatorColor, indicatorIcon } = node;
  if (groupCategory) return [groupCategory];
  if (_groupCategories) return _groupCategories;
  const appearance: Readonly<Record<GroupAttribute, string | undefined>> = {
    color,
    indicatorColor,
    indicatorIconShape: indicatorIcon?.shape,
    indicatorIconColor: indicatorIcon?.color,
    indicatorIconPattern: indicatorIcon?.pattern,
  };
  return attributes.flatMap((name) => (appearance[name] ? `${name}:${appearance[name]}` : []));
}

const createId = (cell: number | undefined, category: string) =>
  cell === undefined ? category : `${cell}:${category}`;

/** Merges small groups into one, so that users don't have to look at dozens of dots. */
function mergeSmallGroups(groups: readonly NBoxGroup[], threshold: number): readonly NBoxGroup[] {
  if (threshold <= 1) return groups;
  const small = groups.filter(({ members }) => members.length < threshold);
  const [first] = small;
  if (!first) return groups;
  const { cell } = first;
  const members = small.flatMap((group) => group.members);
  const other = { id: createId(cell, 'other'), category: 'other', cell, members, isOther: true };
  return [...groups.filter((group) => !small.includes(group)), other];
}

/** `cellOf` returns the cell of a node, or undefined for a hidden one. */
export function createGroups(
  nodes: readonly NBoxNodeOptions[],
  cellOf: (node: NBoxNodeOptions) => number | undefined,
  isWithinCell: boolean,
  { otherThreshold = 0, groupAttributes }: NBoxOptions,
): readonly NBoxGroup[] {
  const byCell = new Map<number | undefined, Map<string, number[]>>();
  for (const [index, node] of nodes.entries()) {
    const cell = cellOf(node);
    if (cell === undefined) continue;
    const groupCell = isWithinCell ? cell : undefined;
    const groups = byCell.get(groupCell) ?? new Map<string, number[]>();
    byCell.set(groupCell, groups);
    const category = getGroupCategories(node, groupAttributes).join(';');
    const members = groups.get(category);
    if (members) members.push(index);
    else groups.set(category, [index]);
  }
  return [...byCell].flatMap(([cell, groups]) => {
    const cellGroups = [...groups].map(([category, members]) => ({
      id: createId(cell, category),
      category,
      cell,
      members,
      isOther: false,
    }));
    return mergeSmallGroups(cellGroups, otherThreshold * nodes.length);
  });
}

/** Puts the largest group first. */
export const compareSizes = (one: NBoxGroup, other: NBoxGroup): number => other.members.length - one.members.length;

interface DefaultLook {
  readonly groupAttributes: readonly GroupAttribute[] | undefined;
  readonly color: string;
  readonly indicatorColor: string | undefined;
  readonly otherColor: string;
  readonly icon: NBoxMarker;
}

/** Returns the value that all members have in common, otherwise the fallback. */
function commonValue<Value>(values: readonly (Value | undefined)[], fallback: Value): Value {
  const [first] = values;
  return first !== undefined && values.every((value) => value === first) ? first : fallback;
}

/** Returns the size and border of a marker, without its content. */
const frameOf = ({ source, shape, color, pattern, ...frame }: NBoxMarker): NBoxMarker => frame;

export function getGroupLook({ isOther }: NBoxGroup, members: readonly NBoxNodeOptions[], defaultLook: DefaultLook) {
  const { groupAttributes, color, indicatorColor, otherColor } = defaultLook;
  const isGroupedBy = (attribute: GroupAttribute) => !groupAttributes || groupAttributes.includes(attribute);
  const memberColor = isOther
    ? otherColor
    : commonValue(
        members.map((member) => member.color),
        color,
      );
  const icons = members.flatMap(({ indicatorIcon }) => indicatorIcon ?? []);
  const hasIcon =
    isGroupedBy('indicatorIconShape') || isGroupedBy('indicatorIconColor') || isGroupedBy('indicatorIconPattern');
  const getCommonAspect = <Name extends 'shape' | 'color' | 'pattern'>(attribute: GroupAttribute, name: Name) => {
    const values = icons.map((icon) => icon[name]);
    const value = isGroupedBy(attribute) ? commonValue(values, defaultLook.icon[name]) : defaultLook.icon[name];
    return value === undefined ? {} : { [name]: value };
  };
  const firstIcon = members[0]?.indicatorIcon;
  const icon: NBoxMarker | undefined =
    hasIcon && firstIcon
      ? {
          ...defaultLook.icon,
          ...frameOf(firstIcon),
          ...getCommonAspect('indicatorIconShape', 'shape'),
          ...getCommonAspect('indicatorIconColor', 'color'),
          ...getCommonAspect('indicatorIconPattern', 'pattern'),
        }
      : undefined;
  return {
    color: isGroupedBy('color') ? memberColor : color,
    indicatorColor: isGroupedBy('indicatorColor')
      ? commonValue(
          members.map((member) => member.indicatorColor),
          indicatorColor,
        )
      : undefined,
    icon,
  };
}
