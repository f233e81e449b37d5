import { computed, inject, provide, watch, type InjectionKey, type Ref } from 'vue';
import { onProfileSwitch } from './edits.ts';

const SUBJECT: InjectionKey<Ref<string>> = Symbol('subject');

/**
 * For pages that edit one of several things at a time, such as one frame of an animation. What is being edited is the
 * page's subject, and `name` must return a different name for each subject.
 */
export const provideSubject = (name: () => string): void => provide(SUBJECT, computed(name));

/**
 * For views: calls the listener as soon as the page shows another profile or subject. Dialogs and drags must end then,
 * or they would change the wrong one.
 */
export function onSubjectSwitch(listener: () => void): void {
  onProfileSwitch(listener);
  const subject = inject(SUBJECT, undefined);
  if (subject) watch(subject, listener, { flush: 'sync' });
}
