import { createBrowserPlatform } from 'platform';
import { startCore } from 'vkcore';
import { watchServer } from './start/serverState.ts';
import { showServer } from './start/view.ts';

const { platform } = startCore(await createBrowserPlatform());
const watch = watchServer(platform, (state) => showServer(state, platform.network.state.type));
document.getElementById('start-retry')?.addEventListener('click', () => watch.check());
