import type { App, ComponentPublicInstance } from 'vue';
import type { Router } from 'vue-router';
import type { LogLevel } from '#common/messages.ts';
import { bridge } from './platform.ts';

const plainError = ({ name, message, stack }: Error) => ({ name, message, stack });

/** JSON for any value: errors with their stack, an object's second mention as "[Circular]". */
export function safeJson(value: unknown): string {
  const written = new Set<unknown>();
  try {
    return JSON.stringify(value, (_key, item: unknown) => {
      if (typeof item !== 'object' || item === null) return item;
      if (written.has(item)) return '[Circular]';
      written.add(item);
      return item instanceof Error ? plainError(item) : item;
    });
  } catch (error) {
    return `[Unserializable: ${error instanceof Error ? error.message : String(error)}]`;
  }
}

const asText = (value: unknown): string => (typeof value === 'object' ? safeJson(value) : String(value));

const write =
  (level: LogLevel) =>
  (...items: unknown[]): void => {
    try {
      bridge.send('LogRequest', { level, items: items.map(asText) });
    } catch {
      // An error here would be logged in turn, without end.
    }
  };

/** Writes a view's own lines to the page's log file. */
export const log = { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') };

const levels: Record<string, number> = { debug: 0, log: 1, info: 1, warn: 2, error: 3 };

const stackOf = (error: unknown): string | null => (error instanceof Error && error.stack) || null;

function describeReason(reason: unknown): unknown {
  if (reason === undefined) return 'no-reason';
  return reason instanceof Error ? plainError(reason) : reason;
}

function describeElement(element: Element) {
  const of = <T>(name: string, type: string): T | null => {
    const value = (element as unknown as Record<string, unknown>)[name];
    return typeof value === type && value !== '' ? (value as T) : null;
  };
  return {
    tagName: element.tagName,
    id: of('id', 'string'),
    className: of('className', 'string'),
    currentSrc: of('currentSrc', 'string'),
    src: of('src', 'string'),
    // Of a picture within a drawing, the member is no text.
    href: of('href', 'string') ?? element.getAttribute('href'),
    baseURI: element.baseURI || document.baseURI,
    naturalWidth: of('naturalWidth', 'number'),
    naturalHeight: of('naturalHeight', 'number'),
    complete: of('complete', 'boolean'),
  };
}

const nameOf = (view: ComponentPublicInstance | null): string | null =>
  view?.$options.name ?? view?.$options.__name ?? null;

/** Records what goes wrong on the page, one line each, in the page's log file. */
export class RendererLogger {
  /** Only for what the console gets. */
  isEnabled = true;
  readonly logLevels = levels;
  currentLevel = 1;

  constructor() {
    this.captureConsole();
    this.captureWindow();
    this.record('info', {
      type: 'renderer-runtime-context',
      href: location.href,
      origin: location.origin,
      userAgent: navigator.userAgent,
      platform: navigator.platform,
      language: navigator.language,
      devicePixelRatio: window.devicePixelRatio,
      processVersions: bridge.versions,
    });
  }

  addLog(level: string, values: unknown[]): void {
    if ((levels[level] ?? Infinity) < this.currentLevel) return;
    const writer = level in log ? log[level as LogLevel] : log.info;
    writer(`${values.map(asText).join(' ')} ${location.href}`);
  }

  private record(level: LogLevel, fields: { type: string; [field: string]: unknown }): void {
    this.addLog(level, [fields]);
  }

  setLevel(name: string): void {
    this.currentLevel = levels[name] ?? this.currentLevel;
  }

  /** Errors and warnings of views do not stop the program; they end here. */
  watchViews(app: App, router: Router): void {
    router.onError((error) =>
      this.record('error', {
        type: 'router-error',
        message: error instanceof Error ? error.message : 'unknown router error',
        stack: stackOf(error),
      }),
    );
    app.config.errorHandler = (error, view, info) =>
      this.record('error', {
        type: 'view-error',
        error: String(error),
        stack: stackOf(error),
        info,
        component: nameOf(view),
      });
    app.config.warnHandler = (message, view, trace) =>
      this.record('warn', { type: 'view-warning', message, trace, component: nameOf(view) });
  }

  private captureConsole(): void {
    for (const level of ['warn', 'error'] as const) {
      const show = console[level].bind(console);
      console[level] = (...values: unknown[]) => {
        show(...values);
        if (this.isEnabled) this.addLog(level, values);
      };
    }
  }

  private captureWindow(): void {
    const onError = (event: ErrorEvent): void => {
      if (event.target instanceof Element) {
        this.record('error', { type: 'resource-load-error', target: describeElement(event.target) });
        return;
      }
      const { message, filename, lineno, colno, error } = event;
      this.record('error', { type: 'script-error', message, filename, lineno, colno, stack: stackOf(error) });
    };
    // Load errors of elements do not bubble, so only the capture phase sees them.
    window.addEventListener('error', onError, true);
    window.addEventListener('unhandledrejection', ({ reason }) =>
      this.record('error', {
        type: 'unhandled-promise-rejection',
        reason: describeReason(reason),
        stack: stackOf(reason),
      }),
    );
    window.addEventListener(
      'securitypolicyviolation',
      ({ blockedURI, violatedDirective, sourceFile, lineNumber, columnNumber }) =>
        this.record('error', {
          type: 'security-policy-violation',
          blockedURI,
          violatedDirective,
          sourceFile,
          lineNumber,
          columnNumber,
        }),
    );
  }
}
