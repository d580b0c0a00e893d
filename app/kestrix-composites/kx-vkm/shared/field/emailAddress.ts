/** Returns the address in a text that was copied from a mail app, such as "Doyle, Niamh <niamh@example.com>". */
export const extractEmailAddress = (text: string): string => /<([^<>]+)>/.exec(text)?.[1]?.trim() ?? text;
