import type { App, ComponentPublicInstance } from 'vue';
import type { Router } from 'vue-router';
import type { LogLevel } from '#common/messages.ts';
import { bridge } from './platform.ts';

/** Copies the properties of an error that `JSON.stringify` would leave out. */
const plainError = ({ name, message, stack }: Error) => ({ name, message, stack });

/** Like `JSON.stringify`, but never throws. Errors keep their stack, and repeated objects become "[Circular]". */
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

const lineWriter =
  (level: LogLevel) =>
  (...items: unknown[]): void => {
    try {
      bridge.send('LogRequest', { level, items: items.map(asText) });
    } catch {
      // If this function threw an error, `RendererLogger` would try to log it, and fail again, endlessly.
    }
  };

/** Writes lines to the page's log file. */
export const log = {
  debug: lineWriter('debug'),
  info: lineWriter('info'),
  warn: lineWriter('warn'),
  error: lineWriter('error'),
};

/** How severe the messages of each level are. The level "log" only exists in the browser's console. */
const severities: Record<string, number> = { debug: 0, log: 1, info: 1, warn: 2, error: 3 };

const stackOf = (error: unknown): string | null => (error instanceof Error && error.stack) || null;

function describeRejection(reason: unknown): unknown {
  if (reason === undefined) return 'no-reason';
  return reason instanceof Error ? plainError(reason) : reason;
}

/** Describes the picture, script or style sheet that couldn't be loaded. */
function describeElement(element: Element) {
  const properties = element as unknown as Record<string, unknown>;
  /** Returns a property of the element. Null if it's missing, empty or of another type. */
  const propertyOfType = (type: 'string' | 'number' | 'boolean', name: string): unknown => {
    const value = properties[name];
    return typeof value === type && value !== '' ? value : null;
  };
  return {
    tagName: element.tagName,
    id: propertyOfType('string', 'id'),
    className: propertyOfType('string', 'className'),
    currentSrc: propertyOfType('string', 'currentSrc'),
    src: propertyOfType('string', 'src'),
    // In SVG elements, the property `href` is an object, but the attribute `href` holds the address as a text.
    href: propertyOfType('string', 'href') ?? element.getAttribute('href'),
    baseURI: element.baseURI || document.baseURI,
    naturalWidth: propertyOfType('number', 'naturalWidth'),
    naturalHeight: propertyOfType('number', 'naturalHeight'),
    complete: propertyOfType('boolean', 'complete'),
  };
}

const nameOf = (view: ComponentPublicInstance | null): string | null =>
  view?.$options.name ?? view?.$options.__name ?? null;

/** Writes errors and warnings of the page to its log file, one line each. */
export class RendererLogger {
  /** Whether warnings and errors in the browser's console are logged. All other errors of the page always are. */
  isEnabled = true;
  readonly logLevels = severities;
  currentLevel = severities.info!;

  constructor() {
    this.captureConsole();
    this.captureWindowErrors();
    this.logEvent('info', {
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

  /** Logs values as one line if their level is severe enough. Unknown levels are always logged, as "info". */
  addLog(level: string, values: unknown[]): void {
    const severity = severities[level] ?? Infinity;
    if (severity < this.currentLevel) return;
    const writeLine = level in log ? log[level as LogLevel] : log.info;
    writeLine(`${values.map(asText).join(' ')} ${location.href}`);
  }

  private logEvent(level: LogLevel, event: { type: string; [detail: string]: unknown }): void {
    this.addLog(level, [event]);
  }

  setLevel(name: string): void {
    this.currentLevel = severities[name] ?? this.currentLevel;
  }

  /** Logs errors and warnings of views and of the router, so that the program goes on after them. */
  watchViews(app: App, router: Router): void {
    router.onError((error) =>
      this.logEvent('error', {
        type: 'router-error',
        message: error instanceof Error ? error.message : 'unknown router error',
        stack: stackOf(error),
      }),
    );
    app.config.errorHandler = (error, view, info) =>
      this.logEvent('error', {
        type: 'view-error',
        error: String(error),
        stack: stackOf(error),
        info,
        component: nameOf(view),
      });
    app.config.warnHandler = (message, view, trace) =>
      this.logEvent('warn', { type: 'view-warning', message, trace, component: nameOf(view) });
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

  private captureWindowErrors(): void {
    const onError = (event: ErrorEvent): void => {
      if (event.target instanceof Element) {
        this.logEvent('error', { type: 'resource-load-error', target: describeElement(event.target) });
        return;
      }
      const { message, filename, lineno, colno, error } = event;
      this.logEvent('error', {
        type: 'script-error',
        message,
        filename,
        lineno,
        colno,
        stack: stackOf(error),
      });
    };
    // When an element fails to load, its error event doesn't bubble. Only the capture phase (`true`) sees it.
    window.addEventListener('error', onError, true);
    window.addEventListener('unhandledrejection', ({ reason }) =>
      this.logEvent('error', {
        type: 'unhandled-promise-rejection',
        reason: describeRejection(reason),
        stack: stackOf(reason),
      }),
    );
    window.addEventListener(
      'securitypolicyviolation',
      ({ blockedURI, violatedDirective, sourceFile, lineNumber, columnNumber }) =>
        this.logEvent('error', {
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
