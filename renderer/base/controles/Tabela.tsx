import type { ComponentProps } from 'react'
import './tabela.css'

/** Cells with numbers carry the class "numero". */
export const Tabela = (resto: ComponentProps<'table'>) => <table className="tabela" {...resto} />
