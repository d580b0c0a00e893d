import type { Json } from 'platform';

/** A document as stores take it. It came as JSON, or was written to become JSON, which its type cannot say. */
export const toJson = (document: object): Json => document as Json;
