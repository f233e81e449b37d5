export type ClipboardErrorCode =
  | 'ProfileNotFound'
  | 'ClipboardEmpty'
  | 'ClipboardPrefixInvalid'
  | 'ClipboardCipherEmpty'
  | 'DecodeFailed'
  | 'SchemaVersionInvalid'
  | 'ProductTypeMismatch'
  | 'DiffMissing'
  | 'DiffTypeInvalid'
  | 'DiffUnknownField'
  | 'DiffTypeMismatch'
  | 'ApplyImportFailed';

/** Says by its code what the page tells the user. */
export class ClipboardFailure extends Error {
  constructor(readonly code: ClipboardErrorCode) {
    super(code);
  }
}
