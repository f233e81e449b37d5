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

/** Says why a profile can't be copied or pasted. The page has a message for each code. */
export class ClipboardFailure extends Error {
  constructor(readonly code: ClipboardErrorCode) {
    super(code);
  }
}
