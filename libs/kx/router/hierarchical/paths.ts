/**
 * A path is made of segments with "/" between them. A router's state value is the id of a state, followed by its parameters, each a
 * segment. Inside a segment "~0" stands for "~" and "~1" for "/".
 */
export const escapeSegment = (text: string): string => text.replaceAll('~', '~0').replaceAll('/', '~1');

export const unescapeSegment = (text: string): string => text.replaceAll('~1', '/').replaceAll('~0', '~');

export const segmentsOf = (value: string): readonly string[] => value.split('/').map(unescapeSegment);

export const idOf = (value: string): string => unescapeSegment(value.split('/', 1)[0] ?? '');
