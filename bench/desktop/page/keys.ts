import { isPrevented } from './decision.ts';
import { host } from './question.ts';

function modifiersOf(event: KeyboardEvent): string[] {
  const { shiftKey: shift, ctrlKey: control, altKey: alt, metaKey: meta } = event;
  return Object.entries({ shift, control, alt, meta }).flatMap(([name, isHeld]) => (isHeld ? [name] : []));
}

function ask(event: KeyboardEvent): void {
  // Keys in a dialog of the system concern neither the program nor its page.
  if (event.target === host) return event.stopImmediatePropagation();
  const key = {
    type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
    key: event.key,
    code: event.code,
    isAutoRepeat: event.repeat,
    isComposing: event.isComposing,
    shift: event.shiftKey,
    control: event.ctrlKey,
    alt: event.altKey,
    meta: event.metaKey,
    location: event.location,
    modifiers: modifiersOf(event),
  };
  if (!event.isTrusted || !isPrevented({ key })) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

// This script is the page's first, so these listeners are too.
addEventListener('keydown', ask, { capture: true });
addEventListener('keyup', ask, { capture: true });
