/**
 * Returns a new random UUID in text form on each call.
 */
export const generateUID = (): string => crypto.randomUUID();
