import type { Json } from 'platform';

export const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A document as stores take it. It came as JSON, or was written to become JSON, which its type cannot say. */
export const toJson = (document: object): Json => document as Json;
