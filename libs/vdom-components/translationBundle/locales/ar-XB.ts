import { english } from '../english.ts';

/** Lets the direction of a text run against its letters, between brackets. */
const mirror = (text: string) => `[\u200f\u202e${text}\u202c\u200f]`;

export const texts = Object.fromEntries(Object.entries(english).map(([key, text]) => [key, mirror(text)]));
