import { type model, state, util, webstore } from 'vkcore';
import { choice } from './choice.ts';

/** Calls `show` whenever a part of the state has changed. */
export function follow<Part>(read: (all: ReturnType<typeof state.store.getState>) => Part, show: (part: Part) => void) {
  let previousPart = read(state.store.getState());
  return state.store.subscribe(() => {
    const part = read(state.store.getState());
    if (part === previousPart) return;
    previousPart = part;
    show(part);
  });
}

const stages = { asked: 'Waiting', device: 'Waiting for the server', final: 'Done', failed: 'Failed' } as const;

/** Describes the state of a request for records, and where the records came from. */
export function describeEntry({ stage, data, error }: state.SliceEntry<model.CollectionOfRows> = {}): string {
  const rows = data && `${data.rows.length} records, source: ${data.source ?? 'unknown'}`;
  return [stage && stages[stage], rows, error].filter(Boolean).join(' · ');
}

type Connection = 'Server answers' | 'Server fails' | 'No network';

/**
 * Creates buttons that simulate an unreachable server. `end` restores the connection. Requests for loaded records may
 * still reach the server, since records contain their own URLs.
 */
export function createConnectionChoice(connections: readonly Connection[], onChange: () => void = () => {}) {
  const { FORCE_OFFLINE_KEY, HOST_KEY } = util.Constants;
  const session = webstore.WebStoreFactory.getSessionStore();
  const server = session.get(HOST_KEY);
  const setConnection = (name: string) => {
    session.set(FORCE_OFFLINE_KEY, name === 'No network');
    session.set(HOST_KEY, name === 'Server fails' ? 'fails.invalid' : server);
    onChange();
  };
  return { element: choice(connections, setConnection), end: () => setConnection('Server answers') };
}
