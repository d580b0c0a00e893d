/**
 * A path consists of segments, separated by "/". A router's state value is the id of a state and its parameters, each
 * in a segment. Inside a segment, "~0" means "~" and "~1" means "/".
 */
export const escapeSegment = (text: string): string => text.replaceAll('~', '~0').replaceAll('/', '~1');

export const unescapeSegment = (text: string): string => text.replaceAll('~1', '/').replaceAll('~0', '~');

export const segmentsOf = (value: string): readonly string[] => value.split('/').map(unescapeSegment);

export const idOf = (value: string): string => unescapeSegment(value.split('/', 1)[0] ?? '');
