await import('../main/index')
export {}
