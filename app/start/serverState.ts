/*
 * Asks the server for an answer and passes each change of state to `show`. Each check replaces the
 * one before: it aborts the earlier request, shows "checking" or "offline" at once, and only sends
 * a request when online. `latest` holds the controller of the newest check, which `end` aborts
 * too.
 */
import type { Platform } from 'platform';

export type ServerState =
  | { readonly kind: 'checking' }
  | { readonly kind: 'answers'; readonly milliseconds: number }
  | { readonly kind: 'silent' }
  | { readonly kind: 'offline' };

export interface ServerWatch {
  check(): void;
  end(): void;
}

/** Tells whether the CRM server answers: now, at each change of the connection, and when asked to check. */
export function watchServer(
  { http, network }: Pick<Platform, 'http' | 'network'>,
  show: (state: ServerState) => void,
): ServerWatch {
  let latest = new AbortController();

  async function ask(signal: AbortSignal): Promise<void> {
    const start = performance.now();
    const answers = await http.request({ url: '/crmRestApi/resources/latest', timeout: 10_000, signal }).then(
      ({ status }) => status === 200,
      () => false,
    );
    // An aborted request also counts as unanswered here. Without this line, it would show "silent"
    // over the state of a newer check.
    if (signal.aborted) return;
    show(answers ? { kind: 'answers', milliseconds: Math.round(performance.now() - start) } : { kind: 'silent' });
  }

  function check(): void {
    latest.abort();
    latest = new AbortController();
    show({ kind: network.state.online ? 'checking' : 'offline' });
    if (network.state.online) void ask(latest.signal);
  }

  const endListening = network.onChange(check);
  check();
  return {
    check,
    end() {
      endListening();
      latest.abort();
    },
  };
}
