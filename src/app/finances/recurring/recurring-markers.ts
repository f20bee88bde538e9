// The service marks the state of a recurring payment within its name. Both sides read these words from here.
export const FAILED_MARKER = 'glyphicon glyphicon-exclamation-sign hand bootstrap-tooltip';
export const LINKED_MARKER = 'linked to membership';
export const PAUSED_MARKER = 'paused';
export const WILL_BE_PAUSED_MARKER = 'will be paused';
