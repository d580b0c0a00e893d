/*
 * Translates between the chart's textual sub-IDs, such as 'dataItem[0][3]', and locator objects
 * with named indexes. Both directions share the bracket notation: one helper writes numbers as
 * '[n]', the other reads them back. The two functions must change together, or a converted ID no
 * longer leads back to the same part.
 */
import type { SubIdLocator } from '../../widget/baseComponent.ts';

const isNumber = (value: unknown) => typeof value === 'number';
/**
 * Wrapping and flattening lets callers pass one number or a list: 2 gives '[2]', and [0, 3] gives
 * '[0][3]'. Values that aren't numbers, such as a missing index, are dropped.
 */
const inBrackets = (numbers: unknown) =>
  [numbers]
    .flat()
    .filter(isNumber)
    .map((number) => `[${number}]`)
    .join('');
/**
 * Reads only digits inside brackets, so the 2 in 'y2Axis:referenceObject[3]' isn't taken for an
 * index.
 */
const numbersIn = (text: string) => [...text.matchAll(/\[(\d+)\]/g)].map(([, number]) => Number(number));

/** Converts a locator to the chart's own sub-ID. The UI tests of applications use locators to find parts of a chart. */
export function locatorToSubId(locator: SubIdLocator): string | undefined {
  const { subId, seriesIndex, itemIndex, index, indexPath, axis, sectionIndexPath } = locator;
  switch (subId) {
    case 'kx-chart-item':
      return `dataItem${inBrackets([seriesIndex, itemIndex])}`;
    case 'kx-chart-group':
      return `group${inBrackets(indexPath)}`;
    case 'kx-chart-series':
      return `series${inBrackets(index)}`;
    case 'kx-chart-axis-title':
      return `${axis}:title`;
    case 'kx-chart-reference-object':
      return `${axis}:referenceObject${inBrackets(index)}`;
    case 'kx-legend-item':
      return `legend:section${inBrackets(sectionIndexPath)}:item${inBrackets(itemIndex)}`;
    case 'kx-chart-tooltip':
      return 'tooltip';
    case 'kx-chart-pie-center-label':
      return 'pieCenterLabel';
    default:
      // Passes an unknown ID through unchanged.
      return subId;
  }
}

/** Returns an empty object for a part without a locator. */
export function subIdToLocator(subId: string): SubIdLocator {
  // Indexes that the text lacks count as 0.
  const [first = 0, second = 0] = numbersIn(subId);
  const [axis = ''] = subId.split(':');
  if (subId.startsWith('dataItem')) return { subId: 'kx-chart-item', seriesIndex: first, itemIndex: second };
  if (subId.startsWith('group')) return { subId: 'kx-chart-group', indexPath: numbersIn(subId) };
  if (subId.startsWith('series')) return { subId: 'kx-chart-series', index: first };
  // Searches inside the text because the part before 'Axis' differs from axis to axis.
  if (subId.includes('Axis:title')) return { subId: 'kx-chart-axis-title', axis };
  if (subId.includes('Axis:referenceObject')) return { subId: 'kx-chart-reference-object', axis, index: first };
  if (subId.startsWith('legend')) {
    // Splits first, because a section path can have several numbers:
    // 'legend:section[0][1]:item[2]' gives the path [0, 1] and the item 2.
    const [section = '', item] = subId.split(':item');
    if (item === undefined) return {};
    return { subId: 'kx-legend-item', sectionIndexPath: numbersIn(section), itemIndex: numbersIn(item)[0] ?? 0 };
  }
  if (subId === 'tooltip') return { subId: 'kx-chart-tooltip' };
  return subId === 'pieCenterLabel' ? { subId: 'kx-chart-pie-center-label' } : {};
}
