import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';

export const voicePath = '/voice/stream/recognize/';

/** Each frame holds some 85 ms of sound. */
const framesInWord = 4;

/** Pretends to understand speech: whatever the user says, `text` is heard word by word. */
export function recognize(socket: WebSocket, text: string): void {
  const words = text.split(' ');
  const requestId = randomUUID();
  let frameCount = 0;
  socket.on('message', (_, isSound) => {
    // The client also sends its token, and "Done" in the end.
    if (!isSound || ++frameCount % framesInWord > 0) return;
    const wordCount = frameCount / framesInWord;
    if (wordCount > words.length + 1) return;
    const event = wordCount > words.length ? 'finalResult' : 'partialResult';
    const utterance = words.slice(0, wordCount).join(' ');
    socket.send(JSON.stringify({ event, requestId, resultCode: 0, nbest: [{ utterance, score: 0.9 }] }));
  });
}
