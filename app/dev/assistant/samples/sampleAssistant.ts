/*
 * Plays the remote side of the chat on a simulated phone. Each frame that the widget sends over a
 * socket is parsed and answered by its payload type, with replies taken from the sample
 * conversations after a delay. Speech recognition and uploads are separate stand-alone services
 * driven by timers, so the chat can be tried without a server or a microphone.
 */
import type { ChatServices, ConversationMessage } from 'bot';
import { SimulatedPhone } from 'platform/simulated';
import { chatMessages } from './chatMessages.ts';

const topics = Object.entries(chatMessages);

const questions = [
  'Show my visits today',
  'Show my open opportunities',
  'Show accounts that I have not visited for 3 months',
  'Show contacts of Ballymore Creamery',
  'Show the forecast',
  'Show me the way',
];

/**
 * `typeof null` is 'object', hence the second test. Arrays pass as well.
 */
const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

/** Returns the sample answers for a topic, or the list of topics if the text isn't one. */
function answersTo(text: string): readonly ConversationMessage[] {
  // Case is ignored, so 'texts' finds 'Texts'. With no match, the empty fallback array makes
  // `messages` an empty list.
  const [, messages = []] = topics.find(([topic]) => topic.toLowerCase() === text.toLowerCase()) ?? [];
  // Drops the user's side of the conversation.
  const answers = messages.filter((message) => 'source' in message);
  if (answers.length > 0) return answers;
  const actions = topics.map(([label]) => ({ type: 'postback', label, postback: { label } }) as const);
  return [{ source: 'BOT', messagePayload: { type: 'text', text: 'I can show you these:', actions } }];
}

/** Creates a phone that is connected to an assistant. The assistant answers after `delay` milliseconds. */
export function createSamplePhone(delay: number): SimulatedPhone {
  const phone = new SimulatedPhone();
  phone.geolocation.moveTo(51.8985, -8.4756);
  phone.sockets.answer((socket) => {
    const sendAnswer = (answer: object) => setTimeout(() => socket.send(JSON.stringify(answer)), delay);
    socket.onMessage = (data) => {
      // The data is turned into a string before parsing. Valid JSON of another shape ends as an
      // empty payload below and gets no reply.
      const frame: unknown = JSON.parse(`${data}`);
      const payload = isObject(frame) && isObject(frame.messagePayload) ? frame.messagePayload : {};
      const { type, text, query } = payload;
      if (type === 'closeSession') sendAnswer({ source: 'BOT', messagePayload: { type: 'sessionClosed' } });
      else if (type === 'suggest') {
        // Matches anywhere in the question: 'visit' gives two suggestions, and an empty query
        // gives all six.
        sendAnswer({ suggestions: questions.filter((each) => each.toLowerCase().includes(`${query}`.toLowerCase())) });
      } else if (type) for (const answer of answersTo(`${text}`)) sendAnswer(answer);
    };
    // The handler is set before the socket is accepted, so no early message is missed.
    socket.accept();
  });
  return phone;
}

/** Creates services that recognize the same speech every time, and accept every file. */
export function createSampleServices(): ChatServices {
  // Shared by the start and stop methods, so each services object runs one recognition at a time.
  let timers: ReturnType<typeof setInterval>[] = [];
  const stop = () => {
    for (const timer of timers) clearInterval(timer);
    timers = [];
  };
  return {
    recognition: {
      setAddress() {},
      setLocale() {},
      async startRecognition({ onRecognitionText, onVisualData }) {
        stop();
        const words = 'Show the forecast'.split(' ');
        let count = 0;
        // Adds a word each second: 'Show', 'Show the', then 'Show the forecast' as the final text
        // after three seconds. Both timers are stopped before that last callback.
        const speak = () => {
          count += 1;
          const isLast = count === words.length;
          if (isLast) stop();
          const text = words.slice(0, count).join(' ');
          onRecognitionText({ requestId: 'sample', type: isLast ? 'final' : 'partial', text });
        };
        // Storing into bytes drops the fraction, so the 256 levels are whole numbers from 0 to 15.
        const sendSound = () => onVisualData?.(Uint8Array.from({ length: 256 }, () => Math.random() * 16));
        timers = [setInterval(speak, 1000), setInterval(sendSound, 80)];
      },
      async stopRecognition() {
        stop();
      },
    },
    uploads: {
      setAddress() {},
      async upload(file) {
        await new Promise((resolve) => setTimeout(resolve, 1500));
        // Nothing is sent; the file's name is encoded into a made-up address, so a space becomes
        // `%20`.
        return { type: file.type, url: `https://files.example/${encodeURIComponent(file.name)}` };
      },
    },
  };
}
