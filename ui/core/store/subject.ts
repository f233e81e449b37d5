import { computed, inject, provide, watch, type InjectionKey, type Ref } from 'vue';
import { onProfileSwitch } from './edits.ts';

const SUBJECT: InjectionKey<Ref<string>> = Symbol('subject');

/**
 * The subject is what a page edits within a profile, such as one frame of an animation. A page whose subject can
 * change, also from the controller, provides a name that is different for each.
 */
export const provideSubject = (name: () => string): void => provide(SUBJECT, computed(name));

/**
 * For views that work on one subject for a while, such as a dialog or a handle that is being dragged: calls the
 * listener as soon as the page shows another profile or subject. The view must then close or end the drag.
 */
export function onSubjectSwitch(listener: () => void): void {
  onProfileSwitch(listener);
  const subject = inject(SUBJECT, undefined);
  if (subject) watch(subject, listener, { flush: 'sync' });
}
