/** Display types that business scripts can set for a field. */
export const DisplayType = { TEXT: 'text', NUMBER: 'number', TEXTSCAN: 'textScan' } as const;

export type DisplayType = (typeof DisplayType)[keyof typeof DisplayType];
