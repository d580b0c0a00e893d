import { observable } from 'kxs/kxobservable';
import { services } from 'vkcore';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

export const ratingAddress = (address: string, rating: number, comments: string): string =>
  `mailto:${address}?subject=DU Ravide app feedback&body=${encodeURIComponent(`Rating: ${rating} \n`)}${encodeURIComponent(`Comments: ${comments}`)}`;

/** What the user thinks of the app, for those who make it. */
export class Feedback {
  /** Empty where the company wants no ratings. */
  readonly address = observable('');
  readonly rating = observable(0);
  readonly stars = [1, 2, 3, 4, 5];
  #comments = '';

  async read(): Promise<void> {
    const settings = await services.AppSettingsProvider.getInstance().getAppSettings();
    this.address.value = settings?.feedbackURL ?? '';
  }

  readonly rate = (_event: Event, { data }: { readonly data: number }): void => {
    logGesture(Constants.SET_RANKING);
    this.rating.value = data;
  };

  readonly focusComments = (): void => logGesture(Constants.SETTINGS_COMMENTS_FOCUS);

  readonly leaveComments = (): void => logGesture(Constants.SETTINGS_COMMENTS_BLUR);

  /** With each letter: a tap on the button need not take the focus from the field. */
  readonly keepComments = ({ currentTarget }: Event): void => {
    if (currentTarget instanceof HTMLTextAreaElement) this.#comments = currentTarget.value;
  };

  submit(): void {
    logGesture(Constants.SUBMIT_RANKING, undefined, { VALUE: this.rating.value });
    location.assign(ratingAddress(this.address.value, this.rating.value, this.#comments));
  }
}
