import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Where the app keeps the engine that reads text from pictures. */
export interface OcrPathProvider {
  getTrainedDataPath(): Promise<string>;
  getWorkerPath(): Promise<string>;
  getCorePath(): Promise<string>;
}

export interface LocalDataConfig {
  readonly logger: (progress: unknown) => void;
  workerPath: string;
  corePath: string;
  /** What the engine has learned lies with the app: it need not keep a copy. */
  readonly cacheMethod: 'none';
}

export class OcrEngineConfig {
  static readonly defaultTessesractConfigPathProvider = new Hook<OcrPathProvider | undefined>(undefined);

  readonly localDataConfig: LocalDataConfig = {
    logger: (progress) => VKCoreLogger.getLogger().info(JSON.stringify(progress)),
    workerPath: '',
    corePath: '',
    cacheMethod: 'none',
  };

  static get paths(): OcrPathProvider {
    const provider = OcrEngineConfig.defaultTessesractConfigPathProvider.current;
    if (provider) return provider;
    throw new Error('The app has no engine that reads text');
  }

  static async getLocalDataConfig(): Promise<LocalDataConfig> {
    const { localDataConfig: config } = Runtime.current.get(OcrEngineConfig);
    if (!config.workerPath || !config.corePath) {
      config.workerPath = await OcrEngineConfig.paths.getWorkerPath();
      config.corePath = await OcrEngineConfig.paths.getCorePath();
    }
    return config;
  }
}
