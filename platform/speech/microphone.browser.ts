/*
 * Leads the microphone's sound through an analyser to a worklet, which sends back blocks of
 * samples. The signal ends it all: an abort stops the tracks and closes the context, as does a
 * failure while opening.
 */
import type { OpenMicrophone } from './microphone.ts';
import workletUrl from './microphone.worklet.ts?worker&url';

/** Sample rates that speech services accept. Headsets may have others. */
const commonRates = [16_000, 44_100, 48_000];

/**
 * Keeps the device's own rate if it is in the list. At 96,000, for example, the first context is
 * closed and replaced by one at 48,000.
 */
function createContext(): AudioContext {
  const context = new AudioContext();
  if (commonRates.includes(context.sampleRate)) return context;
  void context.close();
  return new AudioContext({ sampleRate: 48_000 });
}

export async function openMicrophone(signal: AbortSignal): Promise<OpenMicrophone> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  let opened: AudioContext | undefined;
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
    // The context may already be closed.
    opened?.close().catch(() => {});
  };
  try {
    // The signal may have aborted while the user was being asked. A listener added after that
    // would never be called, and the microphone would stay on.
    signal.throwIfAborted();
    signal.addEventListener('abort', release, { once: true });
    const context = createContext();
    opened = context;
    await Promise.all([context.audioWorklet.addModule(workletUrl), context.resume()]);
    signal.throwIfAborted();
    const source = context.createMediaStreamSource(stream);
    const analyser = new AnalyserNode(context, { fftSize: 256, smoothingTimeConstant: 0.8 });
    const recorder = new AudioWorkletNode(context, 'recorder.worklet');
    // Browsers only run nodes that lead to the output. The recorder itself is silent.
    source.connect(analyser).connect(recorder).connect(context.destination);
    return {
      sampleRate: context.sampleRate,
      analyser,
      listen(events) {
        for (const track of stream.getTracks()) track.addEventListener('ended', () => events.lost(), { signal });
        // Setting `onmessage` also starts the port, which has queued the earlier blocks until now.
        recorder.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
          if (!signal.aborted) events.sound(data);
        };
      },
    };
  } catch (error) {
    signal.removeEventListener('abort', release);
    release();
    throw error;
  }
}
