import type { Json } from 'platform';

/** Converts a document to the type that stores accept. The caller must know that it contains only JSON values. */
export const toJson = (document: object): Json => document as Json;
