/** Resolves when the sound starts. Rejects if it can't be played. */
export function playAudioFromURL(url: string): Promise<void> {
  const audio = new Audio(url);
  return new Promise((resolve, reject) => {
    audio.addEventListener('error', reject);
    audio.play().then(resolve, reject);
  });
}

/** Created for the first beep. Null if that failed, so that it isn't tried again. */
let output: AudioContext | null | undefined;

function openOutput(): AudioContext | null {
  try {
    return new AudioContext();
  } catch {
    return null;
  }
}

/** Plays a beep of a tenth of a second. */
export function playDefaultNotificationSound(): void {
  if (output === undefined) output = openOutput();
  if (!output) throw new Error('Browser does not support WebAudio API');
  const tone = output.createOscillator();
  tone.connect(output.destination);
  tone.start();
  tone.stop(output.currentTime + 0.1);
}
