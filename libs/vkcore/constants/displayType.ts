/** How a business script may let a field be shown. */
export const DisplayType = { TEXT: 'text', NUMBER: 'number', TEXTSCAN: 'textScan' } as const;

export type DisplayType = (typeof DisplayType)[keyof typeof DisplayType];
