import { observable } from 'kxs/kxobservable';
import { log, util } from 'vkcore';

/** The switch by which support has the app log the memory that it takes. */
export class MemoryMonitor {
  readonly isMonitoring = observable(util.LogMonitor.getInstance().isRunning());

  readonly toggle = (): void => {
    if (this.isMonitoring.value) this.stop();
    else this.#start();
  };

  stop(): void {
    util.LogMonitor.getInstance().stop();
    this.isMonitoring.value = false;
  }

  #start(): void {
    const logger = log.VKCoreLogger.getLogger();
    // A log of errors alone would drop the entries.
    if (!logger.isLogLevelTrace()) logger.setLogLevel('info');
    util.LogMonitor.getInstance().start();
    this.isMonitoring.value = true;
  }
}
