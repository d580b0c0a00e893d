import engineUrl from '@jitl/quickjs-wasmfile-release-asyncify/wasm?url';
import { QuickJSSandbox } from './quickJSSandbox.ts';
import type { SandboxCall, SandboxScript } from './sandbox.ts';

/** The page first sends a script, then the answers to its calls, one after another. */
export type ToWorker = { readonly script: SandboxScript } | { readonly answer: string };

export type FromWorker = { readonly call: SandboxCall } | { readonly ended: true; readonly error?: string };

/** Doesn't use streaming, which requires a content type that not every server and web view sends. */
const loadEngine = async () => WebAssembly.compile(await (await fetch(engineUrl)).arrayBuffer());

const sandbox = new QuickJSSandbox(loadEngine);

let receive: (answer: string) => void = () => {};

const send = (message: FromWorker) => self.postMessage(message);

const request = (call: SandboxCall) =>
  new Promise<string>((resolve) => {
    receive = resolve;
    send({ call });
  });

self.addEventListener('message', ({ data }: MessageEvent<ToWorker>) => {
  if ('answer' in data) {
    receive(data.answer);
    return;
  }
  sandbox.run(data.script, request).then(
    () => send({ ended: true }),
    (error: unknown) => send({ ended: true, error: error instanceof Error ? error.message : String(error) }),
  );
});
