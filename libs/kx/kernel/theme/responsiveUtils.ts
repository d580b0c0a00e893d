/*
 * Reads the theme's media queries from CSS and compares screen ranges. The theme stores each query
 * as the font family of a marker class, so a query is read from the computed style of an element
 * with this class. Ranges are compared by their position in `SCREEN_RANGE`.
 */
import './index.css';
import { Logger } from '../logger.ts';
import { appendProbe, fontFamilyOf } from './probe.ts';

/** From smallest to largest. */
const SCREEN_RANGE = { SM: 'sm', MD: 'md', LG: 'lg', XL: 'xl', XXL: 'xxl' } as const;

const FRAMEWORK_QUERY_KEY = {
  SM_UP: 'sm-up',
  MD_UP: 'md-up',
  LG_UP: 'lg-up',
  XL_UP: 'xl-up',
  XXL_UP: 'xxl-up',
  SM_ONLY: 'sm-only',
  MD_ONLY: 'md-only',
  LG_ONLY: 'lg-only',
  XL_ONLY: 'xl-only',
  MD_DOWN: 'md-down',
  LG_DOWN: 'lg-down',
  XL_DOWN: 'xl-down',
  HIGH_RESOLUTION: 'high-resolution',
} as const;

export type ScreenRange = (typeof SCREEN_RANGE)[keyof typeof SCREEN_RANGE];
export type FrameworkQueryKey = (typeof FRAMEWORK_QUERY_KEY)[keyof typeof FRAMEWORK_QUERY_KEY];

/**
 * The order of the constants defines the ranks, from 0 for `sm` to 4 for `xxl`.
 */
const ranges: readonly string[] = Object.values(SCREEN_RANGE);

function rankOf(range: string, parameter: string): number {
  const rank = ranges.indexOf(range);
  if (rank >= 0) return rank;
  const hint = 'please use one of the screen size constants like kx.ResponsiveUtils.SCREEN_RANGE.MD';
  throw new Error(`${parameter} param ${range} illegal, ${hint}`);
}

/** Returns a negative number if the first range is smaller. */
function compare(size1: ScreenRange, size2: ScreenRange): number {
  // For `sm` and `xl` this is 0 - 3 = -3.
  return rankOf(size1, 'size1') - rankOf(size2, 'size2');
}

/** Returns the theme's media query for a range of screen sizes, or null. */
function getFrameworkQuery(key: FrameworkQueryKey): string | null {
  const marker = `kx-mq-${key}`;
  // The element stays in the head, so later calls for the same key find it again.
  const probe = document.getElementsByClassName(marker)[0] ?? appendProbe(marker);
  // Strips the quotes and slashes around the text, as browsers return a quoted font name with its
  // quotes.
  const query = fontFamilyOf(probe).replace(/^[/\\'"]+|;\s?\}|[/\\'"]+$/g, '');
  // The theme marks a query as absent with a font named “null”, which is text at this point.
  if (query !== 'null') return query;
  Logger.warn(
    'Framework query not found. Please check that the value of the theming variable' +
      '$includeResponsiveMediaQueryClasses is set to true, if it' +
      'is set to false the media queries are not sent down to the browser.',
  );
  return null;
}

export const ResponsiveUtils = { SCREEN_RANGE, FRAMEWORK_QUERY_KEY, getFrameworkQuery, compare } as const;
