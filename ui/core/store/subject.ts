import { computed, inject, provide, watch, type InjectionKey, type Ref } from 'vue';
import { onOtherProfile } from './edits.ts';

const SUBJECT: InjectionKey<Ref<string>> = Symbol('subject');

/** For a page on which the controller can also change what is edited within a profile: names that, such as a frame. */
export const provideSubject = (name: () => string): void => provide(SUBJECT, computed(name));

/**
 * For whatever keeps hold of something in a profile, from a dialog to a handle that is dragged: hears at once when
 * another thing has taken its place on the screen. Then it closes, or lets go.
 */
export function onOtherSubject(listener: () => void): void {
  onOtherProfile(listener);
  const subject = inject(SUBJECT, undefined);
  if (subject) watch(subject, listener, { flush: 'sync' });
}
