/*
 * Turns a call into an answer: the path and method pick a route, the headers pick a user, and the
 * route runs with both and the shared state. A `Refusal` thrown on the way becomes an ordinary
 * answer, while other errors go on to the caller of `dispatch`.
 */
import { comparePaths, compilePath, type PathParams } from './pathPattern.ts';
import { answerOf } from './respond.ts';
import { type Answer, type CrmRequest, Refusal, type Route } from './route.ts';
import { routes } from './services/index.ts';
import { challenge, findUser } from './signIn.ts';
import type { State } from './state.ts';

export interface Call extends Omit<CrmRequest, 'param' | 'user'> {
  readonly method: string;
  readonly path: string;
}

/**
 * Copied first, because `sort` works in place. The order matters to `findRoute`, which returns the
 * first match.
 */
const matchers = [...routes]
  .sort((one, other) => comparePaths(one.path, other.path))
  .map((route) => ({ route, match: compilePath(route.path) }));

export const isServed = (path: string): boolean => matchers.some(({ match }) => match(path) !== undefined);

function findRoute(method: string, path: string): { readonly route: Route; readonly params: PathParams } {
  const allowed: string[] = [];
  for (const { route, match } of matchers) {
    const params = match(path);
    if (!params) continue;
    // HEAD runs the GET route. On a different method the search goes on, since a later route may
    // match the same path.
    if (route.method === (method === 'HEAD' ? 'GET' : method)) return { route, params };
    allowed.push(route.method);
  }
  if (allowed.length === 0) throw new Refusal(404, 'Nothing is served at this address');
  throw new Refusal(405, `${method} is not allowed here`, { allow: allowed.join(', ') });
}

async function work(call: Call, state: State): Promise<Answer> {
  const { route, params } = findRoute(call.method, call.path);
  const { byToken = '' } = state.signIns.userOf(call.headers);
  const user = findUser(call.headers.authorization, state.users) ?? state.users.get(byToken);
  if (!user && !route.isPublic) throw new Refusal(401, 'Sign in with a valid name and password', challenge);
  const param = (name: string) => {
    const value = params[name];
    // This is a plain error, so `dispatch` rethrows it instead of answering with it.
    if (value === undefined) throw new Error(`${route.path} has no ":${name}"`);
    return value;
  };
  return route.answer({ ...call, user, param }, state);
}

/** Finds the route of a call, checks that the caller may use it, and runs it. */
export async function dispatch(call: Call, state: State): Promise<Answer> {
  try {
    // Without `await`, a rejected promise would bypass the `catch`.
    return await work(call, state);
  } catch (error) {
    if (error instanceof Refusal) return answerOf(error);
    throw error;
  }
}
