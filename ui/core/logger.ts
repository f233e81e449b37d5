import type { App, ComponentPublicInstance } from 'vue';
import type { Router } from 'vue-router';
import type { LogLevel } from '#common/messages.ts';
import { bridge } from './platform.ts';

const plainError = ({ name, message, stack }: Error) => ({ name, message, stack });

/** Converts any value to JSON. Errors keep their stack. An object that occurs again becomes "[Circular]". */
export function safeJson(value: unknown): string {
  const knownObjects = new Set<unknown>();
  try {
    return JSON.stringify(value, (_key, item: unknown) => {
      if (typeof item !== 'object' || item === null) return item;
      if (knownObjects.has(item)) return '[Circular]';
      knownObjects.add(item);
      return item instanceof Error ? plainError(item) : item;
    });
  } catch (error) {
    return `[Unserializable: ${error instanceof Error ? error.message : String(error)}]`;
  }
}

const asText = (value: unknown): string => (typeof value === 'object' ? safeJson(value) : String(value));

/** Returns a function that writes a line of this level to the page's log file. */
const lineWriter =
  (level: LogLevel) =>
  (...items: unknown[]): void => {
    try {
      bridge.send('LogRequest', { level, items: items.map(asText) });
    } catch {
      // If this error got out, it would be logged, which would fail in turn, and so on.
    }
  };

/** Writes lines to the page's log file. */
export const log = {
  debug: lineWriter('debug'),
  info: lineWriter('info'),
  warn: lineWriter('warn'),
  error: lineWriter('error'),
};

/** The severity of each level, also of those that only the console has. */
const severities: Record<string, number> = { debug: 0, log: 1, info: 1, warn: 2, error: 3 };

const stackOf = (error: unknown): string | null => (error instanceof Error && error.stack) || null;

function describeReason(reason: unknown): unknown {
  if (reason === undefined) return 'no-reason';
  return reason instanceof Error ? plainError(reason) : reason;
}

function describeElement(element: Element) {
  /** A property of the element; null if it is empty, or of another type than expected. */
  const property = <T>(name: string, type: string): T | null => {
    const value = (element as unknown as Record<string, unknown>)[name];
    return typeof value === type && value !== '' ? (value as T) : null;
  };
  return {
    tagName: element.tagName,
    id: property('id', 'string'),
    className: property('className', 'string'),
    currentSrc: property('currentSrc', 'string'),
    src: property('src', 'string'),
    // In SVG, the property `href` is an object instead of a text.
    href: property('href', 'string') ?? element.getAttribute('href'),
    baseURI: element.baseURI || document.baseURI,
    naturalWidth: property('naturalWidth', 'number'),
    naturalHeight: property('naturalHeight', 'number'),
    complete: property('complete', 'boolean'),
  };
}

const nameOf = (view: ComponentPublicInstance | null): string | null =>
  view?.$options.name ?? view?.$options.__name ?? null;

/** Writes errors and warnings of the page to its log file, one line each. */
export class RendererLogger {
  /** Whether the console's warnings and errors are logged, too. Other errors always are. */
  isEnabled = true;
  readonly logLevels = severities;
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
    if ((severities[level] ?? Infinity) < this.currentLevel) return;
    const writeLine = level in log ? log[level as LogLevel] : log.info;
    writeLine(`${values.map(asText).join(' ')} ${location.href}`);
  }

  private record(level: LogLevel, fields: { type: string; [field: string]: unknown }): void {
    this.addLog(level, [fields]);
  }

  setLevel(name: string): void {
    this.currentLevel = severities[name] ?? this.currentLevel;
  }

  /** Logs errors and warnings of views and of the router. They don't stop the program. */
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
      const showInConsole = console[level].bind(console);
      console[level] = (...values: unknown[]) => {
        showInConsole(...values);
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
    // When an element fails to load, its error event doesn't bubble. Only the capture phase (`true`) sees it.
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
