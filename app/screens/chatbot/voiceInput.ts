import { ConnectionState, type VoiceMessage, type WebSDK } from 'bot';
import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

const logger = () => log.VKCoreLogger.getLogger();

/** Returns the most likely text of the user's speech. Undefined if nothing was recognized. */
export function findUtterance({ nbest = [] }: VoiceMessage): string | undefined {
  const [first, ...others] = nbest;
  return first && others.reduce((best, next) => (next.score > best.score ? next : best), first).utterance;
}

interface VoiceService {
  readonly client: Pick<WebSDK, 'startVoiceRecording' | 'stopVoiceRecording'> | undefined;
}

/** Converts the user's speech to text. */
export class VoiceInput {
  readonly isRecording = observable(false);
  #lastRecording = 0;
  /**
   * Resolves when the previous recording's connection is closed. Until then, the client refuses to start another one.
   */
  #previousClosed = Promise.resolve();

  constructor(
    private readonly service: VoiceService,
    private readonly show: (text: string) => void,
    private readonly submit: () => void,
    /** Called when recording fails to start. */
    private readonly onStartFailed: () => void,
  ) {}

  async startVoiceRecording(): Promise<void> {
    const { client } = this.service;
    if (!client || this.isRecording.peek()) return;
    this.isRecording.value = true;
    const recording = ++this.#lastRecording;
    const isOver = () => !this.isRecording.peek() || recording !== this.#lastRecording;
    logGesture(Constants.BOT_START_RECORDING, Constants.ROUTER_STATE_BOT);
    try {
      await this.#previousClosed;
      if (isOver()) return;
      await client.startVoiceRecording(
        (message) => this.#handleMessage(message),
        // The voice server may close the connection without a result.
        (state) => state === ConnectionState.Closed && this.stopRecording(),
      );
    } catch (error) {
      // The user may have stopped recording before it started.
      if (isOver()) return;
      logger().error('Failed to record speech: ', error);
      this.isRecording.value = false;
      this.onStartFailed();
    }
  }

  stopRecording(): void {
    if (!this.isRecording.peek()) return;
    this.isRecording.value = false;
    this.#previousClosed = Promise.resolve(this.service.client?.stopVoiceRecording()).catch((error: unknown) =>
      logger().error(error),
    );
  }

  #handleMessage(message: VoiceMessage | undefined): void {
    if (!this.isRecording.peek()) return;
    const utterance = message && findUtterance(message);
    if (utterance !== undefined) this.show(utterance);
    const isFinal = message?.event === 'finalResult';
    if (isFinal || utterance === undefined) this.stopRecording();
    if (isFinal && utterance) this.submit();
  }
}
