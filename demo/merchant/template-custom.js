// The merchant's own templates: a function at its key takes the place of the client's.
template._customLoaded = true
