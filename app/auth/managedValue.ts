import { Hook } from 'vkcore';

/** What a company's device management sets for the app. Empty where it sets nothing. */
export const managedValue = new Hook<(key: string) => Promise<string>>(async () => '');
