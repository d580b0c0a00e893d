import { english } from '../english.ts';

/** Reverses the direction of a text, and puts it in brackets. */
const mirror = (text: string) => `[\u200f\u202e${text}\u202c\u200f]`;

export const texts = Object.fromEntries(Object.entries(english).map(([key, text]) => [key, mirror(text)]));
