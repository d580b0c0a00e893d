import { MetricsLogger } from '../log/metricsLogger.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Secrets in the device's keychain. */
export class KeychainManager {
  readonly #keychain;

  constructor({ platform }: Runtime) {
    this.#keychain = platform.keychain;
    VKCoreLogger.getLogger().info('keychain initialized');
  }

  static getInstance(): KeychainManager {
    return Runtime.current.get(KeychainManager);
  }

  @MetricsLogger()
  async getKey(key: string, serviceName: string): Promise<string | undefined> {
    try {
      return await this.#keychain.get(key, serviceName);
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in getting key from keychain for key : ', key);
      throw error;
    }
  }

  /** True once the secret is kept. Callers test what it rejects with: false. */
  @MetricsLogger()
  async setKey(key: string, serviceName: string, value: string): Promise<true> {
    try {
      await this.#keychain.set(key, serviceName, value);
      return true;
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in setting key into keychain for key : ', key, error);
      throw false;
    }
  }

  /** Keeps a secret unless there is one already, and returns the one that is kept. */
  async addKey(key: string, serviceName: string, value: string): Promise<string> {
    try {
      return await this.#keychain.add(key, serviceName, value);
    } catch (error) {
      VKCoreLogger.getLogger().error('Error in setting key into keychain for key : ', key, error);
      throw error;
    }
  }
}
