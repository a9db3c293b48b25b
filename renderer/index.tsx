document.getElementById('raiz')!.textContent = 'Mivo'
