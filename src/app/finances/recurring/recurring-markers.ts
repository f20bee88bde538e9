// The service sends the status of a recurring payment as part of its name. App and service share these markers.
export const FAILED_MARKER = 'glyphicon glyphicon-exclamation-sign hand bootstrap-tooltip';
export const LINKED_MARKER = 'linked to membership';
export const PAUSED_MARKER = 'paused';
export const WILL_BE_PAUSED_MARKER = 'will be paused';
