import type { Call } from './dispatch.ts';
import { compileRequestPattern } from './pathPattern.ts';
import type { Answer } from './route.ts';

export type Answerer = (call: Call) => Promise<Answer>;

/** Middleware that can change calls to the services, and their answers. */
export type Layer = (call: Call, answer: Answerer) => Promise<Answer>;

/** Path of the business objects. */
export const root = '/crmRestApi/resources/latest';

/** Returns a function that tells whether a call matches one of the patterns, such as "GET /path/:name". */
export const matches = (...patterns: readonly string[]) => {
  const tests = patterns.map(compileRequestPattern);
  return ({ method, path }: Call) => tests.some((fits) => fits(method, path));
};

export const always = (layer: Layer) => () => layer;
